// Brings the generation stream back after a reload.
import type { ReactNode } from 'react';
import { useResumeFlowAfterReload } from '../../../create/runs/resume-flow.ts';
import { followRun } from './follow-run.ts';

export function ResumedStream({ userId, sessionId }: { userId: string; sessionId: string }): ReactNode {
  useResumeFlowAfterReload(userId, (run) => void followRun(run), sessionId);
  return null;
}
