// What staff say about an application: yes, no, or what has to change first.
import { type ReactNode, useState } from 'react';
import type { ApplicationAction } from '#shared/service/partners/applications.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { ReasonBox, type ReasonedAction } from './reason-box.tsx';
import '../list/staff-list.css';

export interface DecisionProps {
  isBusy: boolean;
  /** Answers whether it was taken. */
  onDecide(action: ApplicationAction, reason: string): Promise<boolean>;
}

export function Decision({ isBusy, onDecide }: DecisionProps): ReactNode {
  const [box, setBox] = useState<{ action: ReasonedAction; reason: string } | null>(null);
  const send = async (): Promise<void> => {
    const reason = box!.reason.trim();
    if (box!.action === 'request-changes' && !reason)
      showToast('Say what needs to change — that message is all they get', { kind: 'error' });
    // A refused reason stays to be sent again.
    else if (await onDecide(box!.action, reason)) setBox(null);
  };
  const openBox = (action: ReasonedAction): void => {
    if (box?.action !== action) setBox({ action, reason: '' });
  };
  return (
    <div className="pst-decision">
      <div className="pst-buttons">
        <Button look="primary" busy={isBusy && !box} onClick={() => void onDecide('approve', '')}>
          Approve
        </Button>
        <Button look="outline" disabled={isBusy} onClick={() => openBox('request-changes')}>
          Request changes
        </Button>
        <Button look="outline" disabled={isBusy} onClick={() => openBox('decline')}>
          Decline
        </Button>
      </div>
      {box && (
        <ReasonBox
          key={box.action}
          {...box}
          isBusy={isBusy}
          onReason={(reason) => setBox({ ...box, reason })}
          onSend={() => void send()}
          onClose={() => setBox(null)}
        />
      )}
    </div>
  );
}
