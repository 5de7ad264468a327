// The programs that the demo's computer has for a file.
import type { FileApp } from '#shared/teammate/records/mine.ts';

/**
 * Picks programs by the first pattern that fits a file's kind, so order matters; the last pattern
 * fits any text, which is why the lookup can't fail.
 */
const APPS: readonly [kind: RegExp, names: readonly string[]][] = [
  [/pdf/, ['Paper Reader', 'Pen & Paper', 'Web Browser']],
  [/image/, ['Light Table', 'Retouch', 'Web Browser']],
  [/video|audio/, ['Player', 'Cutting Room', 'Web Browser']],
  [/(?:)/, ['Lumivex', 'Plain Writer', 'Office Desk']],
];

export function appsFor(kind = ''): FileApp[] {
  // An empty kind reaches the last row.
  const [, names] = APPS.find(([pattern]) => pattern.test(kind))!;
  return names.map((name, at) => ({ id: String(at), name, icon: null, isDefault: at === 0 }));
}
