/** Opened, the system would run such a file, or follow it to a place that its sender has chosen. */
const RUNS =
  /\.(?:action|afploc|ahk|apk|app|appimage|appinstaller|application|appref-ms|appx|appxbundle|bash|bat|bin|chm|cmd|com|command|cpl|crx|csh|deb|desktop|diagcab|dmg|exe|fileloc|fish|flatpakref|flatpakrepo|ftploc|gadget|hta|img|inetloc|inf|iso|jar|jnlp|js|jse|ksh|library-ms|lnk|mpkg|msc|msi|msix|msixbundle|msp|osax|pif|pkg|pl|ps1|psd1|psm1|py|pyw|pyz|pyzw|rb|rdp|reg|rpm|run|scf|scpt|scptd|scr|sct|search-ms|service|settingcontent-ms|sh|snap|terminal|tool|url|vb|vbe|vbs|vhd|vhdx|webloc|workflow|ws|wsb|wsc|wsf|wsh|xll|xpi|zsh)$/i;

export function isLeftAlone(name: string): boolean {
  return RUNS.test(name.trim());
}
