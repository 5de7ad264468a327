// Commits a folder to its repository. When others have committed there meanwhile, the person may replace what they did.

import { ExternalLink } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { Switch } from '../../core/kit/controls/switch.tsx';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import { FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { useProblem } from '../../core/service/use-problem.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { translateStandalone } from '../../core/words/translate.ts';
import { gitHubFailure, useFolderLink } from './folder-link.ts';
import { LinkFacts, LinkProblem } from './link-facts.tsx';

export interface GitHubCommitOverlayProps {
  folderId: string;
  folderName: string;
  onSuccess?(result: CommitResult): void;
  onClose(): void;
}

export interface CommitResult {
  url: string;
  sha: string;
}

export function GitHubCommitOverlay(props: GitHubCommitOverlayProps): ReactNode {
  const { folderId, folderName, onSuccess, onClose } = props;
  const { t } = useTranslation();
  const id = useId();
  const state = useFolderLink(folderId);
  const [message, setMessage] = useState('');
  const [phase, setPhase] = useState<'ready' | 'committing' | 'success'>('ready');
  const [canForce, setCanForce] = useState(false);
  const [force, setForce] = useState(false);
  const [error, setError] = useProblem();
  const [result, setResult] = useState<CommitResult | null>(null);
  const isReady = state.phase === 'ready';
  useEffect(() => {
    if (isReady) setMessage(translateStandalone('github.firstMessage', { folder: folderName }));
  }, [isReady, folderName]);

  const handleCommit = async (): Promise<void> => {
    if (!message.trim() || phase !== 'ready') return;
    setPhase('committing');
    setError('');
    try {
      const given = { body: { message: message.trim(), force }, noRetry: true, timeoutMs: FOLDERS_TAKE_MS };
      const made = await ask('POST /github/folders/:folder/commit', { folder: folderId }, given);
      const done = { url: made.url, sha: made.commitSha };
      setResult(done);
      setPhase('success');
      onSuccess?.(done);
    } catch (failure) {
      const words = gitHubFailure(failure, t('github.commitFailed'));
      setError(words);
      if (/moved upstream/i.test(words)) setCanForce(true);
      setPhase('ready');
    }
  };
  const dialog = { title: t('github.commitTitle', { folder: folderName }), testId: 'github-commit', onClose };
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
        <p role="status" className="gh-done">
          {t('github.committed')}
          <a href={result.url} target="_blank" rel="noopener noreferrer">
            <code>{result.sha.slice(0, 7)}</code>
            <ExternalLink size={14} aria-hidden="true" />
          </a>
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
            disabled={!message.trim()}
            aria-busy={phase === 'committing'}
            data-testid="github-commit-send"
            onClick={() => void handleCommit()}
          >
            {t(phase === 'committing' ? 'github.committing' : 'github.commit')}
          </QuietPrimary>
        </>
      }
    >
      <LinkFacts link={state.link} />
      <QuietField label={t('github.message')} htmlFor={id}>
        <textarea
          id={id}
          data-autofocus=""
          rows={3}
          className={quietInputClass}
          value={message}
          onChange={(event) => setMessage(event.target.value)}
        />
      </QuietField>
      <p className="gh-problem" role="alert">
        {error}
      </p>
      {canForce && (
        <div className="gh-force">
          <span aria-hidden="true">{t('github.force')}</span>
          <Switch isOn={force} label={t('github.force')} testId="github-force" onChange={setForce} />
        </div>
      )}
    </QuietDialog>
  );
}
