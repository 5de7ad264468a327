// Stands in the place of a page that cannot be opened: it says why, and what can be done about it.
import { type ReactNode, useId } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { draftDisplayName } from '../../../drive/files/drafts/page-draft.ts';
import { showDrive } from '../../place/landing.ts';
import { handleOpenFilePath } from '../open-file-path.ts';
import type { OpenProblem } from './open-problem.ts';
import './open-problem.css';

export function OpenProblemScreen({ problem }: { problem: OpenProblem }): ReactNode {
  const { t } = useTranslation();
  const { title, body } = useCopy(problem);
  const titleId = useId();
  const canRetry = problem.kind === 'network';
  return (
    <section
      className="op-screen"
      aria-labelledby={titleId}
      data-testid="open-problem"
      data-kind={problem.kind}
    >
      <ProblemDrawing kind={problem.kind} />
      <h2 id={titleId}>{title}</h2>
      <p>{body}</p>
      <div className="op-actions">
        {canRetry && (
          <Button
            look="primary"
            onClick={() => void handleOpenFilePath(problem.filePath, { keepAddress: true, explicit: true })}
          >
            {t('common.retry')}
          </Button>
        )}
        <Button look={canRetry ? 'outline' : 'primary'} onClick={() => void showDrive('files')}>
          {t('openProblem.toFiles')}
        </Button>
      </div>
    </section>
  );
}

/** The words of a problem, in the person's language. */
export function useCopy(problem: OpenProblem): { title: string; body: string; banner: string } {
  return problemCopy(problem, useTranslation().t);
}

const WORDS = { noaccess: 'noAccess', unbuilt: 'unbuilt', notfound: 'notFound', network: 'network' } as const;

function problemCopy({ kind, filePath, fileName }: OpenProblem, t: Translate) {
  const word = WORDS[kind] ?? 'network';
  const name = fileName && draftDisplayName(filePath);
  const unnamed = `openProblem.${word}Title${kind === 'noaccess' ? '' : 'Unnamed'}`;
  const banners = {
    noAccess: t('openProblem.noAccessBanner'),
    unbuilt: t('openProblem.unbuiltTitleUnnamed'),
    notFound: t('fileOpen.errorNotFound', { fileName }),
    network: t('fileOpen.errorNetwork', { fileName }),
  };
  return {
    title: name ? t(`openProblem.${word}Title`, { name }) : t(unnamed),
    body: t(`openProblem.${word}Body`),
    banner: banners[word],
  };
}

/** Line drawings that are drawn in as the screen appears. */
const DRAWINGS: Record<OpenProblem['kind'], string[]> = {
  noaccess: ['M6.5 11h11v8.5h-11z', 'M8.5 11V8a3.5 3.5 0 0 1 7 0v3', 'M12 14.5v2'],
  unbuilt: ['M6 3.5h8l4 4v13H6z', 'M14 3.5v4h4', 'M9 12h6', 'M9 15.5h4'],
  notfound: ['M10.5 4.5a6 6 0 1 1 0 12 6 6 0 0 1 0-12z', 'M15 15l4.5 4.5'],
  network: ['M7.5 18a4 4 0 0 1-.6-7.9A5.5 5.5 0 0 1 17.4 9 4.5 4.5 0 0 1 17 18z', 'M4.5 4.5l15 15'],
};

function ProblemDrawing({ kind }: { kind: OpenProblem['kind'] }): ReactNode {
  return (
    <span className="op-drawing" aria-hidden="true">
      <svg
        viewBox="0 0 24 24"
        width="28"
        height="28"
        fill="none"
        stroke="currentColor"
        strokeWidth="1.7"
        strokeLinecap="round"
        strokeLinejoin="round"
      >
        <title>{kind}</title>
        {DRAWINGS[kind].map((path) => (
          <path key={path} d={path} pathLength={1} />
        ))}
      </svg>
    </span>
  );
}
