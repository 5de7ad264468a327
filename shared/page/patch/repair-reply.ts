// Small models write a marker at the end of a line that has other text, or cut a quoted tag short. What was meant is
// restored where there is only one reading of it.
import { CLOSE, MID, OPEN, type PatchBlock, type PatchReply, parsePatchReply } from './patch-reply.ts';

const GLUED_MID = /^(.*[^\s=].*?)={7}[ \t]*$/;
const GLUED_CLOSE = new RegExp(`^(.*\\S.*?)${CLOSE}`);

/** The reply with the markers on lines of their own; null when it needs no repair or there is more than one way. */
export function repairGluedMarkers(reply: string): { text: string; split: number } | null {
  const lines = reply.replaceAll('\r\n', '\n').split('\n');
  const opens = lines.flatMap((line, at) => (line.trim() === OPEN ? at : []));
  const splits = new Map<number, string[]>();
  for (const [n, open] of opens.entries()) {
    const end = opens[n + 1] ?? lines.length;
    const within = (from: number, matches: (line: string) => boolean) =>
      lines.flatMap((line, at) => (at >= from && at < end && matches(line) ? at : []));

    let [divider] = within(open + 1, (line) => line === MID);
    if (divider === undefined) {
      const glued = within(open + 1, (line) => GLUED_MID.test(line));
      if (glued.length !== 1) return null;
      divider = glued[0]!;
      splits.set(divider, [GLUED_MID.exec(lines[divider]!)![1]!, MID]);
    }
    if (within(divider + 1, (line) => line.startsWith(CLOSE)).length > 0) continue;
    const glued = within(divider + 1, (line) => GLUED_CLOSE.test(line));
    if (glued.length !== 1) return null;
    splits.set(glued[0]!, [GLUED_CLOSE.exec(lines[glued[0]!]!)![1]!, CLOSE]);
  }
  if (splits.size === 0) return null;
  return { text: lines.flatMap((line, at) => splits.get(at) ?? line).join('\n'), split: splits.size };
}

/** Reads the reply of a model on the device; `split` counts the lines that had to be repaired. */
export function readDeviceBlocks(reply: string): { parsed: PatchReply; split: number } {
  const parsed = parsePatchReply(reply);
  const lacksMarker =
    parsed.kind === 'invalid' &&
    [`no ${MID} divider`, `no ${CLOSE}`].some((lack) => parsed.reason.includes(lack));
  const repaired = lacksMarker ? repairGluedMarkers(reply) : null;
  if (!repaired) return { parsed, split: 0 };
  const again = parsePatchReply(repaired.text);
  const opened = repaired.text.split('\n').filter((line) => line.trim() === OPEN).length;
  if (again.kind !== 'patch' || again.blocks.length !== opened) return { parsed, split: 0 };
  return { parsed: again, split: repaired.split };
}

/** A quote that ends in a bare tag name gets its ">" when the new text ends in the same tag, closed. */
export function closeCutSearchTags(blocks: readonly PatchBlock[]): { blocks: PatchBlock[]; closed: number } {
  let closed = 0;
  const whole = blocks.map((block) => {
    const search = block.search.trimEnd();
    const [tag] = /<\/?[a-z][a-z\d-]*$/i.exec(search) ?? [];
    if (!tag || !block.replace.trimEnd().endsWith(`${tag}>`)) return block;
    closed++;
    return { ...block, search: `${search}>` };
  });
  return { blocks: whole, closed };
}
