// Who has looked at the open document, and when.
import { type ReactNode, useMemo } from 'react';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import { ago } from './relative-time.ts';

interface View {
  userId: string;
  displayName: string;
  viewedAt: string;
}

const log = createLogger('doc-activity');

/** East of Greenwich is positive. */
export async function recordView(pageId: string): Promise<void> {
  // Never rejects: a failed call is only logged, so a caller need not catch it.
  try {
    // getTimezoneOffset gives UTC minus local time in minutes, so the sign is turned: one hour
    // ahead of UTC reads -60 and is sent as 60.
    const tz = -new Date().getTimezoneOffset();
    await apiFetch(
      'POST',
      `/pages/${encodeURIComponent(pageId)}/activity/view`,
      { tz },
      { silent: true, noRetry: true },
    );
  } catch (error) {
    log.debug('[doc-activity] view not recorded', error);
  }
}

export function ActivityDialog({ doors, onClose }: DocumentToolProps): ReactNode {
  const { t, locale } = useTranslation();
  useKeyboardReturn();
  const pageId = doors.pageId();
  const { answer: views, ...read } = useAnswer(
    'doc-activity',
    pageId,
    async (signal) => {
      // The hook is called even without a page id, so the route needs a string in place of null.
      const route = `/pages/${encodeURIComponent(pageId ?? '')}/activity`;
      // An answer without views counts as an empty list and shows the line that nobody has looked.
      return (await apiFetch<{ views?: View[] }>('GET', route, undefined, { signal })).views ?? [];
    },
    t('activity.unread'),
  );
  // Built anew only when the locale changes; numeric 'auto' allows 'yesterday' in place of '1 day
  // ago'.
  const format = useMemo(() => new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }), [locale]);
  // Must stay below the hooks, which React needs in the same order at each render, also when the
  // id comes or goes.
  if (!pageId) return null;
  return (
    <QuietDialog title={t('activity.title')} onClose={onClose} testId="activity-dialog">
      {views?.length === 0 && <p>{t('activity.nobody')}</p>}
      <Unread {...read} />
      <ul className="dd-rows" aria-busy={read.isBusy}>
        {views?.map(({ userId, displayName, viewedAt }) => (
          <li key={userId} className="ds-menu-row">
            <UserAvatar name={displayName} size={28} />
            <span>{displayName}</span>
            <small>{ago(viewedAt, format)}</small>
          </li>
        ))}
      </ul>
    </QuietDialog>
  );
}
