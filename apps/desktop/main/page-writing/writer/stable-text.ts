// What every ask about a page begins with, in a fixed order.
import { oneLine } from '#shared/text/one-line.ts';
import { CURRENT_BLOCK, tagged } from './writer-calls.ts';

export interface StableParts {
  around?: string;
  /** Passages of other files. */
  pack?: string;
  facts?: string;
  datasets?: string;
  kind: string;
  title: string;
  snapshot: string;
  plan?: string;
}

export function buildStable(parts: StableParts): string {
  const { around = '', pack = '', facts = '', datasets = '', kind, title, snapshot, plan = '' } = parts;
  return [
    around.trim(),
    pack.trim() && tagged('context', pack),
    facts.trim() && tagged('known-facts', facts.trim()),
    datasets.trim() && tagged('datasets', datasets),
    tagged('document', snapshot, { kind, title: title.replaceAll('"', "'").slice(0, 160) }),
    plan.trim(),
  ]
    .filter(Boolean)
    .join('\n');
}

/** Passages in the order given, as many as have room. */
export function fitPack(passages: readonly { source: string; text: string }[], budget: number): string {
  const pieces: string[] = [];
  let used = 0;
  for (const { source, text } of passages) {
    const folded = oneLine(text);
    if (!folded) continue;
    const room = budget - used;
    if (room < LEAST_ROOM) break;
    const piece = `[source: ${source.slice(0, 120)}] ${folded}`;
    pieces.push(piece.length > room ? `${piece.slice(0, room - 1)}…` : piece);
    used += pieces.at(-1)!.length + 1;
  }
  return pieces.join('\n');
}

/** Below the line that holds the anchor: behind the block, or where it will stand. */
export function markEmptyBlock(text: string, block: string, anchor: string): string {
  const lines = text.split('\n');
  const at = anchor ? lines.findIndex((line) => line.includes(anchor)) : -1;
  if (at === -1) return text;
  const own = block.trimEnd();
  const next = lines.findIndex((line, n) => n > at && line.trim());
  if (own && next !== -1 && lines[next]!.trimEnd() === own) lines[next] = `${lines[next]} ${CURRENT_BLOCK}`;
  else lines.splice(at + 1, 0, own ? `${own} ${CURRENT_BLOCK}` : CURRENT_BLOCK);
  return lines.join('\n');
}

const LEAST_ROOM = 200;
