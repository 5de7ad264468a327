// What is new in the program, day by day.
import { type ReactNode, useEffect } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { toBcp47 } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { MarketingShell } from '../frame/marketing-shell.tsx';
import { RiseTitle, useReveal } from '../frame/reveal.tsx';
import { writtenIn } from '../legal/legal-screen.tsx';
import { formatDay, orderedDays } from './dated-entries.ts';
import { UPDATES } from './updates.ts';
import './updates.css';

/**
 * Groups the updates while rendering, so the order in which the days stand in `UPDATES` doesn't
 * matter here. Only the frame and the dates follow the reader's language; the entries are marked
 * as English.
 */
export function UpdatesPage(): ReactNode {
  const { t, locale } = useTranslation();
  const { name } = useBranding();
  // The ref goes on the wrapper around the `mk-reveal` sections.
  const root = useReveal();
  useEffect(() => {
    document.title = `${t('updates.title')} · ${name}`;
  }, [t, name]);
  // The locale passes through `toBcp47` before it reaches `formatDay`, which falls back to the
  // bare date for a tag that `Intl` refuses. `dateTime` keeps the bare date for machines.
  return (
    <MarketingShell testId="updates">
      <div ref={root} className="mk-wrap" data-narrow="">
        <RiseTitle text={t('updates.title')} />
        <p className="mk-lede">{t('updates.lede')}</p>
        {orderedDays(UPDATES).map(({ date, entries }) => (
          <section key={date} className="up-day mk-reveal">
            <h2>
              <time dateTime={date}>{formatDay(date, toBcp47(locale))}</time>
            </h2>
            <ul {...writtenIn('en')}>
              {entries.map(({ title, text }) => (
                <li key={title}>
                  <h3>{title}</h3>
                  <p>{text}</p>
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
    </MarketingShell>
  );
}
