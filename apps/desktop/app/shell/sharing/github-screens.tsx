// The dialogs about folders and their repositories, over whatever is on screen. What they bring into the drive is shown there.

import type { ReactNode } from 'react';
import type { GitHubImport } from '#shared/service/github.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import type { OverlayProps } from '../../core/overlays/known-screens.ts';
import { FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { GitHubCommitOverlay } from '../../publishing/github/github-commit-overlay.tsx';
import { GitHubPullOverlay } from '../../publishing/github/github-pull-overlay.tsx';
import { GitHubRepoPicker } from '../../publishing/github/github-repo-picker.tsx';
import { loadFolderTree } from '../files/tree/folder-tree.ts';
import { offerFolder, staysHere } from '../open-page/open-when-made.ts';
import { showDrive } from '../place/landing.ts';
import { connectGitHub, type GitHubFolder } from './github-doors.ts';

export function GitHubCommitScreen({ about, onClose }: OverlayProps<GitHubFolder>): ReactNode {
  useKeyboardReturn();
  return <GitHubCommitOverlay {...about} onClose={onClose} />;
}

export function GitHubPullScreen({ about, onClose }: OverlayProps<GitHubFolder>): ReactNode {
  useKeyboardReturn();
  // A pull may change what the folder holds, so the tree is read again. Nobody waits for it here.
  return <GitHubPullOverlay {...about} onSuccess={() => void loadFolderTree()} onClose={onClose} />;
}

export function GitHubImportScreen({ about, onClose }: OverlayProps<{ folderPath: string }>): ReactNode {
  useKeyboardReturn();
  const { t } = useTranslation();
  const onImport = async ({ repo, branch }: GitHubImport): Promise<void> => {
    // Taken before the request, because an import can last long and the person may have gone
    // elsewhere by the time it answers.
    const isStillHere = staysHere();
    try {
      const body = { repo, branch, folderPath: about.folderPath };
      // Not sent again by itself, since a repeated POST could import the repository twice. It also
      // gets the longer time that folder work is given.
      const { folderPath } = await ask(
        'POST /github/import',
        {},
        { body, noRetry: true, timeoutMs: FOLDERS_TAKE_MS },
      );
      // Closed only once the service has answered with the new folder. When the request fails, the
      // picker stays open under the notice, and the person can try again.
      onClose();
      // The tree is read before the folder is shown, so that the drive already knows it.
      await loadFolderTree();
      const show = () => showDrive('files', folderPath);
      // Whoever stayed is taken to the folder. Whoever moved on is only offered it, with the same
      // function to open it, and isn't pulled away from what they do now.
      if (isStillHere()) await show();
      else offerFolder(folderPath, show);
    } catch (error) {
      showToast(t('github.importFailed', { repo, message: errText(error, '') }), { kind: 'error' });
    }
  };
  return <GitHubRepoPicker connect={connectGitHub} onImport={onImport} onClose={onClose} />;
}
