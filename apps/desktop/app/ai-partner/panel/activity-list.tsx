// What was asked of Vyr in this workspace, wherever that was, and what has come of it.

import type { ReactNode } from 'react';
import { editedAgo, editedAt } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { cleanIntentSummary } from '../../generation/persistence/intent-summary.ts';

export interface ActivityEntry {
  id: string;
  /** "user": the person's own words. */
  type: 'user' | 'system' | 'result';
  content: string;
  timestamp: number;
}

const MOST_SHOWN = 50;

/** The latest comes first. `isOpen` until the person says otherwise. */
export function ActivityList(props: { entries: readonly ActivityEntry[]; isOpen: boolean }): ReactNode {
  const { t, locale } = useTranslation();
  const shown = props.entries.slice(-MOST_SHOWN).reverse();
  if (shown.length === 0) return null;
  return (
    <details className="vyp-activity" open={props.isOpen} data-testid="ai-activity">
      <summary>{t('ai.activity')}</summary>
      <ul>
        {shown.map(({ id, type, content, timestamp }) => (
          <li key={id} data-type={type}>
            {type === 'user' ? <q dir="auto">{cleanIntentSummary(content)}</q> : <span>{content}</span>}
            <time dateTime={new Date(timestamp).toISOString()} title={editedAt(timestamp, locale)}>
              {editedAgo(timestamp, locale, 'short')}
            </time>
          </li>
        ))}
      </ul>
    </details>
  );
}
