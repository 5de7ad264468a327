// Around a question that somebody else's request asks of the person: a dialog over the app when it came from a notice, a
// page of its own when a link led there.
import { type ReactNode, useId } from 'react';
import { useBranding } from '../../../core/account/branding.ts';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { BrandWordmark } from '../../../core/kit/marks/wordmark.tsx';
import { quietAvatarColor, UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import { enter } from '../../../core/kit/skeletons/skeleton.tsx';
import { statusOf } from '../../../core/service/network-error.ts';
import type { Answer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { leaveFor, signInAddress } from '../gate-ways.ts';
import { initialsOf } from './initials.ts';
import './decisions.css';

export interface DecisionFrameProps {
  title: string;
  testId: string;
  /** Only a dialog can be closed. */
  onClose?(): void;
  children: ReactNode;
}

export function DecisionFrame({ title, testId, onClose, children }: DecisionFrameProps): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  const titleId = useId();
  if (onClose) {
    return (
      <QuietDialog title={title} onClose={onClose} testId={testId}>
        <div className="ar-body">{children}</div>
      </QuietDialog>
    );
  }
  return (
    <div className="ar-page" data-testid={testId}>
      <header {...enter(0, 'ar-brand')}>
        <BrandWordmark homeHref="/" homeLabel={t('gate.home', { brand: name })} />
      </header>
      <main {...enter(1, 'ar-card')} aria-labelledby={titleId}>
        <h1 id={titleId}>{title}</h1>
        <div className="ar-body">{children}</div>
      </main>
    </div>
  );
}

/** For a page: whoever isn't signed in does that first, and comes back. */
export async function signedInFor<T>(answer: Promise<T>, isPage: boolean): Promise<T> {
  try {
    return await answer;
  } catch (error) {
    if (!isPage || statusOf(error) !== 401) throw error;
    leaveFor(signInAddress());
    return new Promise(() => {});
  }
}

/** What there is to show. Null stands for an address that names nothing. */
export function viewOf<T>({ answer, failure, reason }: Answer<T | null>): T | 'loading' | 'missing' | 'failed' {
  if (failure !== null) return statusOf(reason) === 404 ? 'missing' : 'failed';
  return answer === undefined ? 'loading' : (answer ?? 'missing');
}

export function Face({ name, avatarUrl }: { name: string; avatarUrl?: string | null }): ReactNode {
  if (avatarUrl) return <UserAvatar name={name} avatarUrl={avatarUrl} size={40} decorative />;
  return (
    <span className="ds-avatar ar-face" aria-hidden="true" style={{ background: quietAvatarColor(name) }}>
      {initialsOf(name)}
    </span>
  );
}
