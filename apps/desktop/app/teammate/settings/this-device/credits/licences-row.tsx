// Whose work the program is made with, and under which terms.
import { type ReactNode, useState } from 'react';
import { CREDITS, type Credit, LICENCES } from '#shared/service/credits.ts';
import { Unread } from '../../../../core/kit/notices/unread.tsx';
import { Disclosure, Section } from '../../../../core/kit/rows/rows.tsx';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import type { StepContext } from '../../stack/step-context.ts';
import './credits.css';

export function LicencesRow({ ctx: { t } }: { ctx: StepContext }): ReactNode {
  const [isOpen, setOpen] = useState(false);
  return (
    <Section>
      <Disclosure
        title={t('teammateStandalone.credits.title')}
        sub={t('teammateStandalone.credits.line')}
        action={t('teammateStandalone.credits.show')}
        isOpen={isOpen}
        onToggle={() => setOpen(!isOpen)}
      >
        <Credits t={t} />
      </Disclosure>
    </Section>
  );
}

/**
 * A failed read takes the place of everything here, the terms included. Until the answer has come,
 * the list stands empty while the terms and the closing link are already there.
 */
function Credits({ t }: Pick<StepContext, 't'>): ReactNode {
  // Both a refused reply and a body that isn't JSON reject in this function, and so count as a
  // failed read.
  const read = useAnswer(
    'credits',
    CREDITS,
    async (signal): Promise<Credit[]> => (await file(CREDITS, signal)).json(),
    t('teammateStandalone.credits.failed'),
  );
  if (read.failure) return <Unread {...read} />;
  return (
    <>
      <ul className="tt-credits">
        {read.answer?.map(({ name, url, licence, use }) => (
          <li key={name}>
            <a href={url} target="_blank" rel="noreferrer">
              {name}
            </a>
            <small>{`${t(`teammateStandalone.credits.use.${use}`)} · ${licence}`}</small>
          </li>
        ))}
      </ul>
      <Licences t={t} />
      <p className="tt-credits-end">
        {t('teammateStandalone.credits.end')}{' '}
        <a href={LICENCES} target="_blank" rel="noreferrer">
          {t('teammateStandalone.credits.page')}
        </a>
      </p>
    </>
  );
}

/** The terms themselves: as long as a book, and fetched by whoever opens them. */
function Licences({ t }: Pick<StepContext, 't'>): ReactNode {
  // Follows the browser's own `details` element, which opens and closes by itself; the state is
  // there to start the fetch.
  const [isOpen, setOpen] = useState(false);
  // The path is null while closed, and that is what holds the long text back. The text has a key
  // of its own, apart from the list's, and a failure here replaces only the text: the credits
  // above stay readable.
  const text = useAnswer(
    'licences',
    isOpen ? LICENCES : null,
    async (signal) => (await file(LICENCES, signal)).text(),
    t('teammateStandalone.credits.failed'),
  );
  return (
    <details className="tt-licences" onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>{t('teammateStandalone.credits.full')}</summary>
      {text.failure ? (
        <Unread {...text} />
      ) : (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled by keyboard.
        <pre tabIndex={0} dir="ltr">
          {text.answer}
        </pre>
      )}
    </details>
  );
}

/**
 * `fetch` rejects when the network fails, but resolves for a 404 or a 500. Without the check, the
 * error page's body would be shown as if it were the terms. The `signal` lets the caller give up a
 * read it no longer needs.
 */
async function file(path: string, signal: AbortSignal): Promise<Response> {
  const response = await fetch(path, { signal });
  if (!response.ok) throw new Error(`${path}: ${response.status}`);
  return response;
}
