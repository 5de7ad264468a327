// What became of a text, word by word.

export interface WordPart {
  text: string;
  op: 'same' | 'add' | 'del';
}

/** More pairs of words than that are not compared: the one text gives way to the other. */
const PAIRS_MAX = 250_000;

export function wordDiff(before: string, after: string): WordPart[] {
  const [old, next] = [tokensOf(before), tokensOf(after)];
  if (old.length * next.length > PAIRS_MAX) return joined([part(before, 'del'), part(after, 'add')]);
  const width = next.length + 1;
  /** The longest common run of words from here to the ends. */
  const common = new Uint32Array((old.length + 1) * width);
  for (let i = old.length - 1; i >= 0; i--) {
    for (let j = next.length - 1; j >= 0; j--) {
      const at = i * width + j;
      common[at] =
        old[i] === next[j] ? common[at + width + 1]! + 1 : Math.max(common[at + width]!, common[at + 1]!);
    }
  }
  const parts: WordPart[] = [];
  let [i, j] = [0, 0];
  while (i < old.length && j < next.length) {
    if (old[i] === next[j]) {
      parts.push(part(old[i++]!, 'same'));
      j++;
    } else if (common[(i + 1) * width + j]! >= common[i * width + j + 1]!) parts.push(part(old[i++]!, 'del'));
    else parts.push(part(next[j++]!, 'add'));
  }
  return joined([
    ...parts,
    ...old.slice(i).map((text) => part(text, 'del')),
    ...next.slice(j).map((text) => part(text, 'add')),
  ]);
}

/** White space, marks, and what lies between them. */
function tokensOf(text: string): string[] {
  return text.split(/(\s+|[.,;:!?()"“”'‘’])/).filter(Boolean);
}

function part(text: string, op: WordPart['op']): WordPart {
  return { text, op };
}

function joined(parts: WordPart[]): WordPart[] {
  const runs: WordPart[] = [];
  for (const { text, op } of parts) {
    const last = runs.at(-1);
    if (last?.op === op) last.text += text;
    else if (text) runs.push({ text, op });
  }
  return runs;
}
