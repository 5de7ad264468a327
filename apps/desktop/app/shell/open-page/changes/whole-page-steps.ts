// Another design, or a change that Vyr has made in the page's file, comes into the open page from outside its frame. The frame has
// it among its undo steps, but only the shell knows the pages: this keeps both sides of such a step and puts them back. What was
// written since stays.
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import type { Otherwise } from '#shared/page/merging/merge-pieces.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { readsAs } from '../../../page-copy/same-page.ts';
import { type LivePage, livePage, type Merging } from '../live-page.ts';
import { livePageCopy } from './page-copy.ts';

interface WholePageStep {
  page: LivePage;
  before: string;
  after: string;
}

/** Call it before the open page gets another design, and what it answers once the page has that. */
export function designStep(): () => void {
  const page = livePage();
  const before = page?.text();
  return () => {
    if (page && before !== undefined && livePage() === page)
      keepWholePageStep({ page, before, after: page.text() });
  };
}

/** What led from one text to the other is in the open page, and is what its person has done last. */
export function keepWholePageStep(step: WholePageStep, isByVyr?: boolean): void {
  if (step.after === step.before) return;
  const stepId = crypto.randomUUID();
  if (!isHearing) onFrameReport('history:page-design', goBackOrOn);
  isHearing = true;
  loading ??= loadTakeBack();
  steps.set(stepId, step);
  // A step holds two whole pages.
  for (const [oldest] of [...steps].slice(0, -MOST_STEPS)) steps.delete(oldest);
  toEditorFrame('history:page-designed', { stepId, isByVyr });
}

/** The page was opened anew, and its frame goes on with the steps of the one before. */
export function goOnWithSteps(before: LivePage, now: LivePage, earlier: UndoEntry[]): void {
  for (const step of steps.values()) if (step.page === before) step.page = now;
  toEditorFrame('history:go-on', earlier);
}

const MOST_STEPS = 20;
const steps = new Map<string, WholePageStep>();
let isHearing = false;

/** Other pages open without what only going back needs. */
let otherwise: Otherwise = 'theirs';
let loading: Promise<void> | null = null;

async function loadTakeBack(): Promise<void> {
  try {
    const [{ takeBack }, { withWordsApart }] = await Promise.all([
      import('#shared/text/markup-merge.ts'),
      import('#shared/text/words-apart.ts'),
    ]);
    otherwise = (written, before, now) => {
      const left = takeBack(written, before, now);
      return left && withWordsApart(left, now, before);
    };
  } catch {
    // Without a connection, the way back leads to the words as they were. The way on has the others again.
    loading = null;
  }
}

async function goBackOrOn({ stepId, side }: { stepId: string; side: 'before' | 'after' }): Promise<void> {
  const step = steps.get(stepId);
  const hasOthers = step !== undefined && step.page.text() !== step[otherSide(side)];
  const [mergedWith] = hasOthers ? await Promise.all([step.page.merging().catch(() => null), loading]) : [null];
  const isOpen = step !== undefined && livePage() === step.page;
  toEditorFrame('history:page-shown', { hasChanged: isOpen && show(step, side, mergedWith) });
}

function otherSide(side: 'before' | 'after'): 'before' | 'after' {
  return side === 'before' ? 'after' : 'before';
}

/** Answers whether the page has changed. */
function show(step: WholePageStep, side: 'before' | 'after', mergedWith: Merging | null): boolean {
  const { page } = step;
  const other = otherSide(side);
  const now = page.text();
  const next = now === step[other] ? step[side] : (mergedWith?.(step[other], step[side], otherwise) ?? null);
  const copy = livePageCopy()?.copy.source.current;
  // Where others have rewritten all of it, nothing but ids may be new.
  if (next === null || next === now || (copy && readsAs(next, copy.doc))) return false;
  page.continueFrom(next);
  // What others have written stands between these words: the way back leads to them as they are now.
  step[other] = now;
  step[side] = page.text();
  return true;
}
