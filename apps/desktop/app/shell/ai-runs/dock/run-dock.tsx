// At the foot of the screen: what Vyr is doing, and what has come of it.
import type { ReactNode } from 'react';
import { RecoveryCard } from './recovery-card.tsx';
import { RunStatusLine } from './run-status-line.tsx';
import './run-dock.css';

export function RunDock(): ReactNode {
  return (
    <div className="ai-dock">
      <RecoveryCard />
      <RunStatusLine />
    </div>
  );
}
