/** Opened, the system would run such a file, or follow it to a place that its sender has chosen. */
const RUNS =
  /\.(?:app|appimage|apk|application|bat|bin|cmd|com|command|cpl|csh|deb|desktop|dmg|exe|gadget|hta|inf|jar|jnlp|js|jse|ksh|lnk|mpkg|msc|msi|msix|msp|pif|pkg|ps1|psm1|py|pyw|rb|reg|rpm|run|scf|scr|sh|terminal|tool|url|vb|vbe|vbs|webloc|workflow|ws|wsf|wsh|zsh)$/i;

export function isLeftAlone(name: string): boolean {
  return RUNS.test(name.trim());
}
