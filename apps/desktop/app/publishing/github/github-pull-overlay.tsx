// Brings what is in the repository into its folder, once the person has said that this may replace files.

import { type ReactNode, useId, useState } from 'react';
import type { GitHubPull } from '#shared/service/github.ts';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { useProblem } from '../../core/service/use-problem.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { gitHubFailure, useFolderLink } from './folder-link.ts';
import { LinkFacts, LinkProblem } from './link-facts.tsx';

export interface GitHubPullOverlayProps {
  folderId: string;
  folderName: string;
  onSuccess?(answer: GitHubPull): void;
  onClose(): void;
}

export function GitHubPullOverlay(props: GitHubPullOverlayProps): ReactNode {
  const { folderId, folderName, onSuccess, onClose } = props;
  const { t } = useTranslation();
  const id = useId();
  const state = useFolderLink(folderId);
  const [isConfirmed, setConfirmed] = useState(false);
  const [phase, setPhase] = useState<'ready' | 'pulling' | 'success'>('ready');
  const [error, setError] = useProblem();
  const [result, setResult] = useState<GitHubPull | null>(null);

  const handlePull = async (): Promise<void> => {
    if (!isConfirmed || phase !== 'ready') return;
    setPhase('pulling');
    setError('');
    try {
      const answer = await ask(
        'POST /github/folders/:folder/pull',
        { folder: folderId },
        { body: {}, noRetry: true, timeoutMs: FOLDERS_TAKE_MS },
      );
      setResult(answer);
      setPhase('success');
      onSuccess?.(answer);
    } catch (failure) {
      setError(gitHubFailure(failure, t('github.pullFailed')));
      setPhase('ready');
    }
  };
  const dialog = { title: t('github.pullTitle', { folder: folderName }), testId: 'github-pull', onClose };
  if (state.phase !== 'ready') return <LinkProblem {...dialog} state={state} />;
  if (result)
    return (
      <QuietDialog
        {...dialog}
        footer={
          <QuietPrimary data-autofocus="" onClick={onClose}>
            {t('github.done')}
          </QuietPrimary>
        }
      >
        <p role="status">
          {result.changed ? t('github.pulled', { count: result.changed }) : t('github.pulledNothing')}
        </p>
      </QuietDialog>
    );
  return (
    <QuietDialog
      {...dialog}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary
            disabled={!isConfirmed}
            aria-busy={phase === 'pulling'}
            data-testid="github-pull-send"
            onClick={() => void handlePull()}
          >
            {t(phase === 'pulling' ? 'github.pulling' : 'github.pull')}
          </QuietPrimary>
        </>
      }
    >
      <LinkFacts link={state.link} />
      <label className="gh-confirm" htmlFor={id}>
        <input
          id={id}
          type="checkbox"
          data-autofocus=""
          checked={isConfirmed}
          onChange={(event) => setConfirmed(event.target.checked)}
        />
        <span>{t('github.pullConfirm')}</span>
      </label>
      <p className="gh-problem" role="alert">
        {error}
      </p>
    </QuietDialog>
  );
}
