// A file's text at full size, with what was found in it marked.
import { memo, type ReactNode, useEffect, useMemo, useRef } from 'react';
import type { FoundRange } from './find-in.ts';
import { type FindController, type FindReport, useFind, useReport } from './use-find.ts';

export interface PeekTextProps {
  text: string;
  /** The file goes on. */
  isCut: boolean;
  query: string;
  isShown: boolean;
  controller: FindController;
  report(state: FindReport): void;
}

export function PeekText({ text, isCut, query, isShown, controller, report }: PeekTextProps): ReactNode {
  const { ranges, more, cur, ready } = useFind(text, query, controller);
  useReport(report, { ready, total: ranges.length, cur, more, lines: null, partial: isCut, empty: false });
  const page = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each other hit is looked at.
  useEffect(() => {
    if (!isShown) return;
    page.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'center', inline: 'nearest' });
  }, [isShown, cur, ranges]);
  const blocks = useMemo(() => blocksOf(text), [text]);
  const marks = marksByBlock(blocks, ranges, cur);
  return (
    <div ref={page} className="rp-text" dir="auto">
      {blocks.map(({ start, end }, at) => (
        <Block key={start} text={text.slice(start, end)} marks={marks.get(at)} />
      ))}
      {isCut && <div>…</div>}
    </div>
  );
}

/** What isn't near the view is not laid out, and a block without hits stays as it is. */
interface TextBlock {
  start: number;
  end: number;
}

const BLOCK_LENGTH = 4000;
const LONGEST_BLOCK = 8000;

/** Of whole lines, unless one is so long that it would hold up every letter of a search. */
function blocksOf(text: string): TextBlock[] {
  const blocks: TextBlock[] = [];
  for (let start = 0; start <= text.length; ) {
    const most = text.slice(start, start + LONGEST_BLOCK);
    const isLast = start + most.length === text.length;
    const lineEnd = most.indexOf('\n', BLOCK_LENGTH);
    const isLine = lineEnd >= 0 || isLast;
    const length = lineEnd >= 0 ? lineEnd : isLast ? most.length : most.lastIndexOf(' ') + 1 || most.length;
    blocks.push({ start, end: start + length });
    start += length + Number(isLine);
  }
  return blocks;
}

interface Mark {
  start: number;
  end: number;
  isCurrent: boolean;
}

/** By the block's place. Offsets are those of the block; a hit over two blocks is marked in both. */
function marksByBlock(
  blocks: readonly TextBlock[],
  ranges: readonly FoundRange[],
  cur: number,
): Map<number, Mark[]> {
  const marks = new Map<number, Mark[]>();
  let at = 0;
  for (const [index, [from, to]] of ranges.entries()) {
    while (blocks[at]!.end <= from && at < blocks.length - 1) at++;
    for (let here = at; here < blocks.length && blocks[here]!.start < to; here++) {
      const { start, end } = blocks[here]!;
      const inBlock = marks.get(here) ?? [];
      marks.set(here, inBlock);
      inBlock.push({
        start: Math.max(from, start) - start,
        end: Math.min(to, end) - start,
        isCurrent: index === cur,
      });
    }
  }
  return marks;
}

const Block = memo(function Block({ text, marks = [] }: { text: string; marks?: readonly Mark[] }): ReactNode {
  let from = 0;
  const pieces = marks.map(({ start, end, isCurrent }) => {
    const before = text.slice(from, start);
    from = end;
    return [
      before,
      <mark key={start} aria-current={isCurrent || undefined}>
        {text.slice(start, end)}
      </mark>,
    ];
  });
  return (
    <div>
      {pieces}
      {text.slice(from)}
      {'\n'}
    </div>
  );
});
