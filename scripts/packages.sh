# For the other scripts: installs those of Debian's packages that are missing.

is_installed() { dpkg-query -W -f '${db:Status-Status}\n' "$1" 2>/dev/null | grep -qx installed; }

install_packages() {
    local package missing=() root=()
    for package in "$@"; do
        [[ $package == *:* ]] && is_installed "$package" && continue
        is_installed "$package:all" || is_installed "$package:$(dpkg --print-architecture)" || missing+=("$package")
    done
    [ ${#missing[@]} -gt 0 ] || return 0

    [ "$(id -u)" = 0 ] || root=(sudo)
    [[ ${missing[*]} != *:arm64* ]] || "${root[@]}" dpkg --add-architecture arm64
    "${root[@]}" apt-get update
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"
}
