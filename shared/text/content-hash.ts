// A short fingerprint of a text: 16 hexadecimal digits, the same everywhere and for ever. It tells texts apart; it
// protects nothing.

export function flyHash(text: string): string {
  return new RunningHash().after(text).digits();
}

/** Two 32-bit hashes of the FNV-1a form side by side, over a text's 16-bit units. It can go on where the text ended. */
export class RunningHash {
  private readonly first: number;
  private readonly second: number;

  constructor(first = 2166136261, second = 3315408001) {
    this.first = first;
    this.second = second;
  }

  after(text: string): RunningHash {
    let { first, second } = this;
    for (let i = 0; i < text.length; i++) {
      const unit = text.charCodeAt(i);
      first = Math.imul(first ^ unit, 16777619);
      second = Math.imul(second ^ unit, 2246822507);
    }
    return new RunningHash(first, second);
  }

  digits(): string {
    return hex(this.first) + hex(this.second);
  }
}

/** Ids of large pages are thousands of digits: a table writes them several times faster than `toString`. */
const BYTES = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

function hex(hash: number): string {
  return BYTES[hash >>> 24]! + BYTES[(hash >>> 16) & 255] + BYTES[(hash >>> 8) & 255] + BYTES[hash & 255];
}
