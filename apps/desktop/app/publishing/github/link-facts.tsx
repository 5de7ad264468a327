// What the dialogs about a tied folder say of its repository, and what they show while there is nothing to say.
import { GitBranch } from 'lucide-react';
import type { ReactNode } from 'react';
import type { GitHubFolderLink } from '#shared/service/github.ts';
import { QuietDialog, type QuietDialogProps } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { LinkState } from './folder-link.ts';
import './github.css';

export function LinkFacts({ link: { repo, branch } }: { link: GitHubFolderLink }): ReactNode {
  if (!repo) return null;
  return (
    <p className="gh-repo" dir="ltr">
      <GitBranch size={16} aria-hidden="true" />
      <strong>{repo}</strong>
      <span>{branch}</span>
    </p>
  );
}

type LinkProblemProps = Pick<QuietDialogProps, 'title' | 'testId' | 'onClose'> & {
  state: Exclude<LinkState, { phase: 'ready' }>;
};

export function LinkProblem({ state, ...dialog }: LinkProblemProps): ReactNode {
  const { t } = useTranslation();
  return (
    <QuietDialog {...dialog}>
      {state.phase === 'loading' ? (
        <div className="gh-waiting" role="status" aria-label={t('common.loading')} />
      ) : (
        <p role="alert">{state.error}</p>
      )}
    </QuietDialog>
  );
}
