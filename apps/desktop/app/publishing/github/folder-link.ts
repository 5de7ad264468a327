// The tie between a drive folder and its repository, as the two dialogs about it read it when they open.

import { useEffect, useState } from 'react';
import type { GitHubFolderLink } from '#shared/service/github.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

export type LinkState =
  { phase: 'loading' } | { phase: 'error'; error: string } | { phase: 'ready'; link: GitHubFolderLink };

export function useFolderLink(folderId: string): LinkState {
  const [state, setState] = useState<LinkState>({ phase: 'loading' });
  useEffect(() => {
    let isWanted = true;
    const show = (next: LinkState) => isWanted && setState(next);
    ask('GET /github/folders/:folder', { folder: folderId }).then(
      (link) =>
        show(
          link?.linked === true ? { phase: 'ready', link } : { phase: 'error', error: t('github.notLinked') },
        ),
      (error) =>
        show({ phase: 'error', error: gitHubFailure(error, t('github.linkFailed'), t('github.loadFailed')) }),
    );
    return () => {
      isWanted = false;
    };
  }, [folderId]);
  return state;
}

/** What the service says, else what failed with the status, else why no answer came. */
export function gitHubFailure(error: unknown, failed: string, unanswered = failed): string {
  if (!(error instanceof ApiError) || error.code) return errText(error, unanswered);
  const { message } = Object(error.data) as { message?: unknown };
  return typeof message === 'string' && message ? message : `${failed} (${error.status})`;
}
