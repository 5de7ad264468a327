/*
 * Sends reports through the real frame channels and checks what listeners hear once
 * `answerEarlyAsks` replays the held ones. Whether asks are being held and whether somebody
 * answers is module state, shared by both tests, so the order of calls matters. The first test
 * therefore ends its answering at once, which lets the second one hold again.
 */
import { expect, test, vi } from 'vitest';
import { onFrameReport, takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { announceSelectionTarget, SELECTION_TARGET_EVENT } from '../../editor/reports/page-selection.ts';
import { answerEarlyAsks, holdEarlyAsks } from './early-asks.ts';

const job = (pendingId: string) => ({ pendingId, jobId: 'j' });
const ask = (pendingId: string) => takeFrameReport('element-create:follow', job(pendingId));

test('words that were selected before Vyr’s bar was here are what it is about', () => {
  const words = { kind: 'text', label: 'Spring fair', since: 1 };
  onFrameReport('ai-target', announceSelectionTarget);
  holdEarlyAsks();
  // Nothing listens on the window yet, so the single call counted below comes from the replay.
  takeFrameReport('ai-target', words);
  const hear = vi.fn();
  window.addEventListener(SELECTION_TARGET_EVENT, (event) => hear((event as CustomEvent).detail));
  answerEarlyAsks()();
  expect(hear.mock.calls).toEqual([[words]]);
});

test('what a page asks before anybody can answer is answered once, and nothing of the page before it', () => {
  const leave = holdEarlyAsks();
  ask('of another page');
  // Leaving drops what was held, so the ask of the other page is absent from the replay.
  leave();
  const end = holdEarlyAsks();
  ask('early');
  const hear = vi.fn();
  onFrameReport('element-create:follow', hear);
  const endAnswers = answerEarlyAsks();
  ask('late');
  expect(hear.mock.calls).toEqual([[job('early')], [job('late')]]);
  // The next page finds somebody who listens.
  end();
  // Answering is still on, so this holds nothing and 'next' goes straight to the listener. The
  // later `answerEarlyAsks` has nothing to replay, and the count stays at three: early, late,
  // next.
  holdEarlyAsks();
  ask('next');
  endAnswers();
  answerEarlyAsks();
  expect(hear).toHaveBeenCalledTimes(3);
});
