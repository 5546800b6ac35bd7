# shellcheck shell=bash
# Sourced by ./run, ./test and tools/: installs missing packages, builds a preset, starts its realm.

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

# Ends with the script. Everything of it lies in $folder; $folder/realm.cfg leads there.
start_realm() { # preset
    folder=$(mktemp -d)
    exec {realm}< <(exec "$root/build/$1/realm" "$folder")
    # shellcheck disable=SC2064  # as they are now
    trap "kill $! 2>/dev/null || true; rm -rf '$folder'" EXIT
    read -r -u "$realm" _ # it has something to say once it stands
}
