// A guest is about to leave what they made behind: it can be kept first.
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { I18nProvider, useTranslation } from '../../core/words/provider.tsx';
import './guest-leave-ask.css';

/** "keep": they want an account first; "leave": they go on without their work; null: neither. */
export type GuestLeaveAnswer = 'keep' | 'leave' | null;

export interface GuestLeaveAskProps {
  body: string;
  /** What "leave" does: "Sign out anyway". */
  leaveLabel: string;
  onAnswer(answer: GuestLeaveAnswer): void;
}

export function GuestLeaveAsk({ body, leaveLabel, onAnswer }: GuestLeaveAskProps): ReactNode {
  const { t } = useTranslation();
  return (
    <QuietDialog
      title={t('guestLeave.title')}
      subtitle={body}
      testId="guest-leave"
      width={420}
      onClose={() => onAnswer(null)}
    >
      <div className="gl-answers">
        <Button look="outline" testId="guest-leave-anyway" onClick={() => onAnswer('leave')}>
          {leaveLabel}
        </Button>
        <Button look="primary" testId="guest-leave-keep" data-autofocus="" onClick={() => onAnswer('keep')}>
          {t('guestLeave.keep')}
        </Button>
      </div>
    </QuietDialog>
  );
}

/** Over whatever stands in the window. */
export function askLeavingGuest(ask: Omit<GuestLeaveAskProps, 'onAnswer'>): Promise<GuestLeaveAnswer> {
  const place = document.createElement('div');
  document.body.append(place);
  const root = createRoot(place);
  return new Promise((resolve) => {
    const answer = (given: GuestLeaveAnswer): void => {
      root.unmount();
      place.remove();
      resolve(given);
    };
    root.render(
      <I18nProvider>
        <GuestLeaveAsk {...ask} onAnswer={answer} />
      </I18nProvider>,
    );
  });
}
