// At the foot of the screen: what Vyr is doing, what has come of it, and what is wrong with the open page.
import type { ReactNode } from 'react';
import { PageErrorPill } from './page-error-pill.tsx';
import { RecoveryCard } from './recovery-card.tsx';
import { RunStatusLine } from './run-status-line.tsx';
import './run-dock.css';

export function RunDock(): ReactNode {
  return (
    <div className="ai-dock">
      <PageErrorPill />
      <RecoveryCard />
      <RunStatusLine />
    </div>
  );
}
