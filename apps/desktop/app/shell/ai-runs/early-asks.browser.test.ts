import { expect, test, vi } from 'vitest';
import { onFrameReport, takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { answerEarlyAsks, holdEarlyAsks } from './early-asks.ts';

const job = (pendingId: string) => ({ pendingId, jobId: 'j' });
const ask = (pendingId: string) => takeFrameReport('element-create:follow', job(pendingId));

test('what a page asks before anybody can answer is answered once, and nothing of the page before it', () => {
  const leave = holdEarlyAsks();
  ask('of another page');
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
  holdEarlyAsks();
  ask('next');
  endAnswers();
  answerEarlyAsks();
  expect(hear).toHaveBeenCalledTimes(3);
});
