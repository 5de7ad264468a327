// How a key chord is written on this computer.

const MAC_SIGNS: Record<string, string> = { Mod: '⌘', Shift: '⇧', Alt: '⌥' };

export function shownChord(chord: string, isMac = /mac|iphone|ipad/i.test(navigator.platform)): string {
  const keys = chord.split('+');
  if (isMac) return keys.map((key) => MAC_SIGNS[key] ?? key).join('');
  return keys.map((key) => (key === 'Mod' ? 'Ctrl' : key)).join('+');
}
