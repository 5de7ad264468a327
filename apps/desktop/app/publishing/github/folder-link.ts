// The tie between a drive folder and its repository, as the two dialogs about it read it when they open.

import { useEffect, useState } from 'react';
import type { GitHubFolderLink } from '#shared/service/github.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';

export type LinkState =
  { phase: 'loading' } | { phase: 'error'; error: string } | { phase: 'ready'; link: GitHubFolderLink };

export const NOT_LINKED = 'This folder is not linked to a GitHub repo.';

export function useFolderLink(folderId: string): LinkState {
  const [state, setState] = useState<LinkState>({ phase: 'loading' });
  useEffect(() => {
    let isWanted = true;
    const show = (next: LinkState) => isWanted && setState(next);
    ask('GET /github/folders/:folder', { folder: folderId }).then(
      (link) => show(link?.linked === true ? { phase: 'ready', link } : { phase: 'error', error: NOT_LINKED }),
      (error) =>
        show({ phase: 'error', error: gitHubFailure(error, 'Failed to load folder link', 'Failed to load') }),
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
