// A short fingerprint of a text: 16 hexadecimal digits, the same everywhere and for ever. It tells texts apart; it
// protects nothing.

/** Two 32-bit hashes of the FNV-1a form side by side, over the text's 16-bit units. */
export function flyHash(text: string): string {
  let first = 2166136261;
  let second = 3315408001;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    first = Math.imul(first ^ unit, 16777619);
    second = Math.imul(second ^ unit, 2246822507);
  }
  return hex(first) + hex(second);
}

function hex(hash: number): string {
  return (hash >>> 0).toString(16).padStart(8, '0');
}
