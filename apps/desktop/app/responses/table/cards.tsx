// The same answers as cards, where there is no room for a table.

import { Fragment, type ReactNode } from 'react';
import { shapeValue } from '#shared/responses/answer-values.ts';
import type { ResponseColumn } from '#shared/responses/columns.ts';
import { formatDate, formatDateTime, formatRelativeTime } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Cell } from './cells.tsx';
import { answerIn } from './column-facts.ts';
import { nameIn, type ShownSubmission, TestBadge, VerifiedBadge } from './who.tsx';
import './table.css';

const WEEK = 7 * 24 * 60 * 60_000;

/** "3 days ago" for a week, then the date. */
export function whenOf(
  submittedAt: Date | string,
  locale: string,
  now = Date.now(),
): { when: string; title: string } {
  const age = now - new Date(submittedAt).getTime();
  const isRecent = age >= 0 && age < WEEK;
  return {
    when: isRecent ? formatRelativeTime(submittedAt, locale) : formatDate(submittedAt, locale),
    title: formatDateTime(submittedAt, locale),
  };
}

export interface CardsProps {
  rows: readonly ShownSubmission[];
  columns: readonly (Pick<ResponseColumn, 'name' | 'renderType'> & { label: string; own: string })[];
  /** Whether it is known of any of them who has answered. */
  hasNames: boolean;
  fresh: ReadonlySet<string>;
  /** What stands above a row that begins a group. */
  groupAbove(at: number): ReactNode;
}

export function AnswerCards({ rows, columns, hasNames, fresh, groupAbove }: CardsProps): ReactNode {
  const { t, locale } = useTranslation();
  return (
    <ul className="at-cards">
      {rows.map((row, at) => {
        const { when, title } = whenOf(row.submittedAt, locale);
        const group = groupAbove(at);
        return (
          <Fragment key={row.id}>
            {group && <li className="at-group">{group}</li>}
            <li data-fresh={fresh.has(row.id) || undefined}>
              <div className="at-card-head">
                {hasNames && <b dir="auto">{nameIn(row) ?? t('answers.anonymous')}</b>}
                <span>
                  <TestBadge row={row} t={t} />
                  <VerifiedBadge row={row} t={t} />
                </span>
                <time title={title}>{when}</time>
              </div>
              <dl>
                {columns.map(({ name, label, own, renderType }) => {
                  const value = answerIn(row, { name, label: own });
                  if (shapeValue(value).kind === 'empty') return null;
                  return (
                    <div key={name}>
                      <dt dir="auto">{label}</dt>
                      <dd>
                        <Cell value={value} renderType={renderType} />
                      </dd>
                    </div>
                  );
                })}
              </dl>
            </li>
          </Fragment>
        );
      })}
    </ul>
  );
}
