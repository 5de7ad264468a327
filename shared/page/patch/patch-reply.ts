// How an AI says what to change in a page: with the whole new page, or with blocks that each quote a piece of the page
// and give the text that takes its place.

export const OPEN = '<<<<<<< SEARCH';
export const MID = '=======';
export const CLOSE = '>>>>>>> REPLACE';

export interface PatchBlock {
  search: string;
  replace: string;
}

export type PatchReply =
  | { kind: 'document'; html: string }
  | { kind: 'patch'; blocks: PatchBlock[] }
  | { kind: 'invalid'; reason: string };

/** The blocks of a reply that may not be whole. */
export interface ScannedBlocks {
  blocks: PatchBlock[];
  /** The block at which the text ends, with what it lacks. */
  unfinished: { lacks: 'line' | 'divider' } | { lacks: 'close'; soFar: PatchBlock } | null;
}

/** Reads a reply that has ended. One bad block makes all of it invalid. */
export function parsePatchReply(raw: string | null | undefined): PatchReply {
  const opened = withoutOpeningFence(raw);
  const isFenced = /^\s*```/.test(raw ?? '');
  const text = isFenced ? opened.replace(/\n```\s*$/, '') : opened;
  if (!text.trim()) return invalid('empty reply');
  if (isWholeDocument(text)) {
    // What an AI says of its work below the fence is no part of the page.
    const html = isFenced ? text.replace(/(<\/html\s*>)\s*\n```(?![\s\S]*<\/html)[\s\S]*$/i, '$1') : text;
    return { kind: 'document', html: html.trim() };
  }
  const { blocks, unfinished } = scanBlocks(text);
  const doubled = blocks.findIndex(
    ({ replace }) => replace.includes(OPEN) || replace.split('\n').includes(MID),
  );
  if (doubled !== -1) return invalid(`block ${doubled + 1}: a second ${MID} divider in its replacement`);
  if (unfinished) return invalid(`block ${blocks.length + 1}: ${LACKS[unfinished.lacks]}`);
  return blocks.length > 0 ? { kind: 'patch', blocks } : invalid('no SEARCH/REPLACE block');
}

/** Also makes every line end a line feed. A fence whose line has not ended yet stays. */
export function withoutOpeningFence(raw: string | null | undefined): string {
  return (raw ?? '').replaceAll('\r\n', '\n').replace(/^\s*```[a-z]*\n/i, '');
}

export function isWholeDocument(text: string): boolean {
  return /^\s*<(?:!doctype|html)\b/i.test(text);
}

/** Whatever stands before, between and after the blocks is passed over. */
export function scanBlocks(text: string): ScannedBlocks {
  const blocks: PatchBlock[] = [];
  for (let at = text.indexOf(OPEN); at !== -1; at = text.indexOf(OPEN, at)) {
    const lineEnd = text.indexOf('\n', at);
    if (lineEnd === -1) return { blocks, unfinished: { lacks: 'line' } };
    const divider = text.indexOf(`\n${MID}\n`, lineEnd);
    if (divider === -1) return { blocks, unfinished: { lacks: 'divider' } };
    const search = text.slice(lineEnd + 1, divider);
    const dividerEnd = divider + 1 + MID.length;
    const close = text.indexOf(`\n${CLOSE}`, dividerEnd);
    if (close === -1) {
      return { blocks, unfinished: { lacks: 'close', soFar: { search, replace: text.slice(dividerEnd + 1) } } };
    }
    blocks.push({ search, replace: text.slice(dividerEnd + 1, close) });
    at = close + 1 + CLOSE.length;
  }
  return { blocks, unfinished: null };
}

const LACKS = { line: 'nothing after SEARCH', divider: `no ${MID} divider`, close: `no ${CLOSE}` };

function invalid(reason: string): PatchReply {
  return { kind: 'invalid', reason };
}
