// What staff say about an application: yes, no, or what has to change first.
import type { ReactNode } from 'react';
import type { ApplicationAction } from '#shared/service/partners/applications.ts';
import { useAskBeforeLeaving } from '../../../core/form/ask-before-leaving.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createStore, useStore } from '../../../core/store.ts';
import { ReasonBox, type ReasonedAction } from './reason-box.tsx';
import '../../../core/staff/staff.css';

interface OpenBox {
  /** The id of its application. */
  about: string;
  action: ReasonedAction;
  reason: string;
}

/** There is one. What is written in it waits while staff look at another application. */
const reasonBox = createStore<OpenBox | null>(null);

export interface DecisionProps {
  /** The id of the application. */
  about: string;
  isBusy: boolean;
  /** Answers whether it was taken. */
  onDecide(action: ApplicationAction, reason: string): Promise<boolean>;
}

export function Decision({ about, isBusy, onDecide }: DecisionProps): ReactNode {
  const open = useStore(reasonBox);
  const box = open?.about === about ? open : null;
  useAskBeforeLeaving(Boolean(open?.reason));
  const close = (): void => reasonBox.update((now) => (now?.about === about ? null : now));
  const send = async (): Promise<void> => {
    const reason = box!.reason.trim();
    if (box!.action === 'request-changes' && !reason)
      showToast('Say what needs to change — that message is all they get', { kind: 'error' });
    // A refused reason stays to be sent again.
    else if (await onDecide(box!.action, reason)) close();
  };
  const approve = async (): Promise<void> => {
    if (await onDecide('approve', '')) close();
  };
  const openBox = (action: ReasonedAction): void => {
    if (box?.action !== action) reasonBox.set({ about, action, reason: '' });
  };
  return (
    <div className="pst-decision">
      <div className="pst-buttons">
        <Button look="primary" busy={isBusy && !box} onClick={() => void approve()}>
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
          action={box.action}
          reason={box.reason}
          isBusy={isBusy}
          onReason={(reason) => reasonBox.set({ ...box, reason })}
          onSend={() => void send()}
          onClose={close}
        />
      )}
    </div>
  );
}
