// Who has answered, the latest first.

import type { ReactNode } from 'react';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { relTimeShort } from '../../core/words/dates.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { FeedItem } from './read-answers.ts';

export interface AnswerFeedProps {
  feed: readonly FeedItem[];
  /** What has just come is marked. */
  arrived: ReadonlySet<string>;
}

export function AnswerFeed({ feed, arrived }: AnswerFeedProps): ReactNode {
  const { t, locale } = useTranslation();
  const num = (value: number) => formatNumber(value, locale);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: its list is scrolled by keys, too.
    <section className="la-feed" aria-label={t('liveAnswers.feed')} tabIndex={0}>
      <h2>{t('liveAnswers.feed')}</h2>
      <ol>
        {feed.map(({ id, name, at, score }) => (
          <li key={id} data-new={arrived.has(id) || undefined}>
            <UserAvatar name={name} size={32} decorative />
            <span>
              <b dir="auto">{name ?? t('liveAnswers.anonymous')}</b>
              <small>{relTimeShort(at, locale)}</small>
            </span>
            {score && (
              <span className="la-score">
                {t('liveAnswers.score', { got: num(score.got), max: num(score.max) })}
              </span>
            )}
          </li>
        ))}
      </ol>
    </section>
  );
}
