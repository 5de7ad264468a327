// What Vyr has changed in the open page is one of its undo steps, as all that its person does there. It comes from the page's file, or
// by its room, together with what others write: the step is the arrival that changed what Vyr names, and nothing of theirs.
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { editorFrame, toEditorFrame } from '../../editor/frame/frame-target.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { frameAnswer } from '../../editor/reports/frame-answer.ts';
import { changedIds } from '../../generation/page-edit/changed-ids.ts';
import { hearArrivals } from '../open-page/changes/arrivals.ts';
import { followChangedFile } from '../open-page/changes/reload-page.ts';
import { goOnWithSteps, keepWholePageStep } from '../open-page/changes/whole-page-steps.ts';
import { type LivePage, livePage } from '../open-page/live-page.ts';
import { whenAnew } from '../open-page/reading-place.ts';
import { reopenIfOpen } from './run-steps.ts';

interface Arrival {
  before: string;
  after: string;
  size: number;
}

/** Colleagues' letters are many, and each is smaller than most of what Vyr does. */
const MOST_ARRIVALS = 5;

let awaited: { page: LivePage; arrivals: Arrival[] } | null = null;

/** From now on, Vyr's change may come into this page. */
export function awaitVyrsChange(page: LivePage): void {
  const arrivals: Arrival[] = [];
  awaited = { page, arrivals };
  hearArrivals((before, after) => {
    if (livePage() !== page) return;
    const edit = computeMinimalEdit(before, after);
    if (!edit) return;
    arrivals.push({ before, after, size: edit.deleteCount + edit.insert.length });
    if (arrivals.length <= MOST_ARRIVALS) return;
    arrivals.sort((one, other) => other.size - one.size);
    arrivals.pop();
  });
}

/** It is there, and has changed these elements. */
export function keepVyrsStep(changed: readonly string[]): void {
  const { page, arrivals } = awaited ?? {};
  endAwaiting();
  if (!page || !arrivals || livePage() !== page) return;
  const isNewIn = ({ before, after }: Arrival) =>
    changed.some((id) => after.includes(`"${id}"`) && !before.includes(`"${id}"`));
  const isVyrs = (arrival: Arrival) =>
    changed.length === 0 ||
    isNewIn(arrival) ||
    changedIds(arrival.before, arrival.after).some((id) => changed.includes(id));
  const step = arrivals.sort((one, other) => other.size - one.size).find(isVyrs);
  if (step) keepWholePageStep({ page, before: step.before, after: step.after }, true);
}

/** A page that is opened anew has no steps. It gets those of before, and Vyr's change as the last, once its frame takes messages. */
export async function reopenWithStep(
  filePath: string,
  step: { before: string; after: string } | undefined,
): Promise<void> {
  const before = thisOpening();
  const left = livePage();
  const earlier = step && left?.filePath === filePath ? await earlierSteps() : [];
  await reopenIfOpen(filePath);
  if (!step || before.filePath !== filePath) return;
  whenAnew(before, 'frame:ready', (opening) => {
    const page = livePage();
    if (!page || !opening.isOpen()) return;
    if (left && earlier.length > 0) goOnWithSteps(left, page, earlier);
    keepWholePageStep({ page, ...step }, true);
  });
}

async function earlierSteps(): Promise<UndoEntry[]> {
  if (!editorFrame()?.isReady) return [];
  const answer = await frameAnswer(() => toEditorFrame('history:tell'), {
    channel: 'history:steps',
    withinMs: ANSWERS_WITHIN_MS,
  });
  return Array.isArray(answer?.steps) ? answer.steps : [];
}

const ANSWERS_WITHIN_MS = 1000;

/** The open page follows what Vyr has changed in its file beside it. */
export async function followWithStep(filePath: string, step: { before: string; after: string }): Promise<void> {
  if (livePage()?.filePath !== filePath) return;
  await followChangedFile();
  const page = livePage();
  if (page?.filePath === filePath) keepWholePageStep({ page, ...step }, true);
}

export function endAwaiting(): void {
  awaited = null;
  hearArrivals(null);
}
