# shellcheck shell=bash
# Sourced by ./run and ./test: installs missing packages, then configures and builds a preset.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

install_packages() {
    local wanted missing as_root=()
    mapfile -t wanted < <(grep -v '^#' "$root/packages.txt")
    missing=$(comm -23 <(printf '%s\n' "${wanted[@]}" | sort) \
        <(dpkg-query -W -f '${db:Status-Abbrev} ${Package}\n' | sed -n 's/^ii  *//p' | sort -u))
    [ -z "$missing" ] && return
    echo "Installing: ${missing//$'\n'/ }"
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -qq
    # shellcheck disable=SC2086  # one argument a package
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing
}

build() { # preset, targets...
    local preset=$1
    shift
    [ -f "$root/build/$preset/build.ninja" ] || (cd "$root" && cmake --preset "$preset" >/dev/null)
    cmake --build "$root/build/$preset" --target "$@"
}
