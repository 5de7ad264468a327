// The tutorials: all of them with a search, or the one that the address names.
import { Search } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { MarketingShell } from '../frame/marketing-shell.tsx';
import { Arrow, RiseTitle } from '../frame/reveal.tsx';
import { Blocks } from '../legal/blocks.tsx';
import { writtenIn } from '../legal/legal-screen.tsx';
import {
  searchTutorials,
  TUTORIAL_SECTIONS,
  TUTORIALS,
  type Tutorial,
  tutorialAddress,
  tutorialAt,
} from './tutorials.ts';
import './tutorials.css';

/**
 * Picks one of two views by the address. A known tutorial's address shows that tutorial, and
 * whatever `tutorialAt` answers with null, such as `/tutorials` or an unknown task, shows the
 * whole list with its search.
 */
export function TutorialsScreen(): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  // Read once, on the first render: the initializer doesn't run again, so a later change of the
  // address alone would not switch the view. The links here are plain anchors.
  const [open] = useState(() => tutorialAt(location.pathname));
  useEffect(() => {
    document.title = `${open?.title ?? t('tutorials.title')} · ${name}`;
  }, [open, name, t]);
  return (
    <MarketingShell testId="tutorials">
      <div className="mk-wrap" data-narrow="">
        {open ? <OneTutorial tutorial={open} /> : <AllTutorials />}
      </div>
    </MarketingShell>
  );
}

/**
 * Holds only the typed text as state; the hits are worked out anew on each render.
 */
function AllTutorials(): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const [asked, setAsked] = useState('');
  // Null means that nothing was asked, an empty array that nothing was found. The rendering below
  // rests on this difference: null shows the sections, an empty array the message. Spaces alone
  // count as nothing asked.
  const hits = asked.trim() ? searchTutorials(asked) : null;
  // A hit carries no whole tutorial, so it is looked up by section and task, which keeps the order
  // of the search. The lookup can't miss, because hits are made from `TUTORIALS` itself.
  const shown = hits
    ? hits.map(({ section, task }) => TUTORIALS.find((one) => one.section === section && one.task === task)!)
    : TUTORIALS;
  // The status paragraph stays in place even when it is empty, since screen readers announce a
  // change inside a live region more reliably than a region that appears together with its text.
  return (
    <>
      <RiseTitle text={t('tutorials.title')} />
      <p className="mk-lede">{t('tutorials.lede')}</p>
      <search className="tu-search">
        <Search size={18} aria-hidden="true" />
        <input
          id={id}
          type="search"
          className="ds-field"
          placeholder={t('tutorials.search')}
          aria-label={t('tutorials.search')}
          value={asked}
          onChange={({ target }) => setAsked(target.value)}
        />
      </search>
      <p className="tu-none" role="status">
        {hits?.length === 0 && t('tutorials.none')}
      </p>
      {hits ? (
        <TutorialList tutorials={shown} />
      ) : (
        TUTORIAL_SECTIONS.map((section) => (
          <section key={section} className="tu-section">
            <h2>{t(`tutorials.section.${section}`)}</h2>
            <TutorialList tutorials={shown.filter((one) => one.section === section)} />
          </section>
        ))
      )}
    </>
  );
}

/**
 * Marks the list as English whatever the window's language is, because titles and times come
 * straight from the texts and don't pass through `t`.
 */
function TutorialList({ tutorials }: { tutorials: readonly Tutorial[] }): ReactNode {
  return (
    <ul className="tu-list" {...writtenIn('en')}>
      {tutorials.map((tutorial) => (
        <li key={tutorialAddress(tutorial)}>
          <a href={tutorialAddress(tutorial)}>
            <span>{tutorial.title}</span>
            <small>{tutorial.time}</small>
          </a>
        </li>
      ))}
    </ul>
  );
}

function OneTutorial({ tutorial }: { tutorial: Tutorial }): ReactNode {
  const { t } = useTranslation();
  // `indexOf` compares by identity, which works because `tutorialAt` hands out the very object
  // from `TUTORIALS`. A copy would give -1, and so the first tutorial as the next. After the last
  // one this is undefined, and the link is left out.
  const next = TUTORIALS[TUTORIALS.indexOf(tutorial) + 1];
  return (
    <>
      <a className="mk-link" href="/tutorials">
        {t('tutorials.all')}
      </a>
      <article className="lg-text tu-text" {...writtenIn('en')}>
        <h1>{tutorial.title}</h1>
        <p className="lg-date">{tutorial.time}</p>
        <Blocks blocks={tutorial.intro} />
        {tutorial.sections.map(({ heading, blocks }) => (
          <section key={heading}>
            <h2>{heading}</h2>
            <Blocks blocks={blocks} />
          </section>
        ))}
      </article>
      {next && (
        <p className="tu-next">
          {t('tutorials.next')}{' '}
          <a className="mk-link" href={tutorialAddress(next)}>
            {next.title}
            <Arrow />
          </a>
        </p>
      )}
    </>
  );
}
