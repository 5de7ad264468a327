/**
 * The letter that a key stands for in a shortcut, in lower case. On a keyboard for another script that is the Latin letter in
 * the same place: the key "я" stands for "z".
 */
export function commandLetter({ key, code }: { key: string; code: string }): string {
  const letter = key.toLowerCase();
  // With Shift, the Arabic "z" writes "~".
  const isForeign = !/[ -}]/.test(letter);
  return (isForeign && /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) || letter;
}
