/** Typed or pasted, parted by blanks, commas or semicolons. */
export function inviteCodes(typed: string): string[] {
  return typed.split(/[\s,;]+/).filter(Boolean);
}
