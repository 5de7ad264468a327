// Picks a repository and one of its branches to bring into the drive. Whoever hasn't connected an account does that first.

import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import type { GitHubImport, GitHubRepo, GitHubRepos } from '#shared/service/github.ts';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { translateStandalone } from '../../core/words/translate.ts';
import { gitHubFailure } from './folder-link.ts';
import './github.css';

export interface GitHubRepoPickerProps {
  /** Leads through GitHub's sign-in; answers whether an account is connected then. */
  connect(): Promise<boolean>;
  /** Whoever carries it out says what fails. */
  onImport(wish: GitHubImport): Promise<void>;
  onClose(): void;
}

export function GitHubRepoPicker({ connect, onImport, onClose }: GitHubRepoPickerProps): ReactNode {
  const { t } = useTranslation();
  const [found, setFound] = useState<GitHubRepos | null>(null);
  const [selected, setSelected] = useState<string | null>(null);
  const [branches, setBranches] = useState<Record<string, string>>({});
  const [busy, setBusy] = useState<'connecting' | 'importing' | null>(null);
  const [error, setError] = useState('');
  const isOpen = useRef(true);

  /** Answers whether an account is connected. */
  const load = useCallback(async (): Promise<boolean> => {
    try {
      const answer = await ask('GET /github/repos', {});
      if (isOpen.current) setFound(answer);
      return answer.connected;
    } catch (failure) {
      if (isOpen.current) setError(gitHubFailure(failure, translateStandalone('github.reposFailed')));
      return true;
    }
  }, []);
  useEffect(() => {
    isOpen.current = true;
    void load();
    return () => {
      isOpen.current = false;
    };
  }, [load]);

  const onConnect = async (): Promise<void> => {
    if (busy) return;
    setBusy('connecting');
    setError('');
    await connect();
    // The service knows it also when the window couldn't tell.
    const isConnected = await load();
    if (!isOpen.current) return;
    if (!isConnected) setError(t('github.notConnected'));
    setBusy(null);
  };
  const branchOf = (repo: GitHubRepo) => branches[repo.fullName] ?? repo.defaultBranch;
  const handleImport = async (): Promise<void> => {
    const repo = found?.repos.find(({ fullName }) => fullName === selected);
    if (!repo || busy) return;
    setBusy('importing');
    try {
      await onImport({ repo: repo.fullName, branch: branchOf(repo) });
    } finally {
      if (isOpen.current) setBusy(null);
    }
  };

  const isAsking = found?.connected === false;
  return (
    <QuietDialog
      title={t('github.importTitle')}
      subtitle={t(isAsking ? 'github.connectLede' : 'github.importLede')}
      testId="github-repo-picker"
      onClose={onClose}
      footer={
        found && (
          <>
            <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
            {isAsking ? (
              <QuietPrimary
                data-testid="github-connect"
                aria-busy={busy === 'connecting'}
                onClick={() => void onConnect()}
              >
                {t(busy ? 'github.connecting' : 'github.connect')}
              </QuietPrimary>
            ) : (
              <QuietPrimary
                data-testid="github-import"
                disabled={!selected}
                aria-busy={busy === 'importing'}
                onClick={() => void handleImport()}
              >
                {t(busy ? 'github.importing' : 'github.import')}
              </QuietPrimary>
            )}
          </>
        )
      }
    >
      {!found && !error && <div className="gh-waiting" role="status" aria-label={t('common.loading')} />}
      {found && !isAsking && (
        <div className="gh-repos" role="radiogroup" aria-label={t('github.repos')}>
          {found.repos.length === 0 && <p>{t('github.noRepos')}</p>}
          {found.repos.map((repo) => (
            <div
              key={repo.fullName}
              className="gh-choice"
              data-chosen={selected === repo.fullName || undefined}
            >
              <label dir="ltr">
                <input
                  type="radio"
                  name="github-repo"
                  checked={selected === repo.fullName}
                  onChange={() => setSelected(repo.fullName)}
                />
                <span>{repo.fullName}</span>
              </label>
              <select
                aria-label={t('github.branchOf', { repo: repo.fullName })}
                value={branchOf(repo)}
                onChange={(event) => {
                  setBranches({ ...branches, [repo.fullName]: event.target.value });
                  setSelected(repo.fullName);
                }}
              >
                {repo.branches.map((branch) => (
                  <option key={branch}>{branch}</option>
                ))}
              </select>
            </div>
          ))}
        </div>
      )}
      <p className="gh-problem" role="alert">
        {error}
      </p>
    </QuietDialog>
  );
}
