// Another AI run holds what this one is about: the person gives it up, or lets it wait for its turn.
import { Fragment, type ReactNode, useState } from 'react';
import type { AiEditLock } from '#shared/frame/ai-edit.ts';
import { QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { ToolSheet } from '../../core/kit/dialogs/tool-sheet.tsx';
import { useTranslation } from '../../core/words/provider.tsx';

export interface AILockNotificationProps {
  lockedBy: Pick<AiEditLock, 'selector' | 'userName' | 'startedAt'>;
  /**
   * Closing the sheet calls this too, so leaving without a choice gives the run up.
   */
  onCancel(): void;
  /** The run starts once the other has ended. */
  onQueue(): void;
}

/** How the frame names the person whose window it is in. */
const SELF = 'You';

export function AILockNotification({ lockedBy, onCancel, onQueue }: AILockNotificationProps): ReactNode {
  const { t } = useTranslation();
  const { selector, userName, startedAt } = lockedBy;
  // Worked out once, when the notice is first shown, so the time doesn't change while the person
  // reads. startedAt has to be in milliseconds on the same scale as Date.now().
  const [seconds] = useState(() => Math.round((Date.now() - startedAt) / 1000));
  // The seconds are already rounded, so 59.6 counts as 60 and is told as 1 minute. Minutes are
  // rounded to the nearest: 89 seconds are 1 minute, 90 are 2.
  const time =
    seconds < 60
      ? t('aiLock.secondsAgo', { n: seconds })
      : t('support.minutesAgo', { n: Math.round(seconds / 60) });
  const target = t(selector === 'body' ? 'aiLock.targetFile' : 'aiLock.targetElement');
  const isOwn = userName === SELF;
  // No user is passed here, because withName looks for the {user} mark in the text to put the name
  // in bold.
  const text = t(isOwn ? 'aiLock.selfRunning' : 'aiLock.otherRunning', { target, time });
  return (
    <ToolSheet
      testId="ai-lock"
      title={t('aiLock.title')}
      width={440}
      onClose={onCancel}
      art={<Padlock />}
      lede={isOwn ? text : withName(text, userName)}
      footEnd={
        <>
          <QuietGhost onClick={onCancel}>{t('aiLock.cancelRun')}</QuietGhost>
          <QuietPrimary onClick={onQueue} data-autofocus>
            {t('aiLock.queueAfter')}
          </QuietPrimary>
        </>
      }
    />
  );
}

/**
 * Puts the name before every piece but the first, which is where the marks stood. Splitting
 * "{user} edits" gives an empty piece and " edits", so the name comes first. A text without the
 * mark is shown whole and without a name.
 */
function withName(text: string, name: string): ReactNode {
  return text.split('{user}').map((piece, place) => (
    <Fragment key={place}>
      {place > 0 && <strong>{name}</strong>}
      {piece}
    </Fragment>
  ));
}

function Padlock(): ReactNode {
  return (
    <svg
      width="24"
      height="24"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.75"
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      <rect x="5" y="11" width="14" height="9" rx="2" />
      <path d="M8 11V7.5a4 4 0 0 1 8 0V11" />
    </svg>
  );
}
