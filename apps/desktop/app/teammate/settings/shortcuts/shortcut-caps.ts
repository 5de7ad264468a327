// A shortcut as it stands on the keys.

const MAC: Readonly<Record<string, string>> = {
  Command: '⌘',
  Control: '⌃',
  Alt: '⌥',
  Shift: '⇧',
};
const OTHERS: Readonly<Record<string, string>> = { Command: 'Win', Control: 'Ctrl' };

/** "Control+Shift+K" has three. */
export function shortcutCaps(shortcut: string, mac: boolean): string[] {
  const names = mac ? MAC : OTHERS;
  return shortcut.split('+').map((key) => names[key] ?? key);
}

export function capsText(caps: readonly string[], mac: boolean): string {
  return caps.join(mac ? '' : '+');
}
