// The ways to what is spoken of when something comes up by itself: the same doors that people press.
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { recallRequest } from '../../create/composer/request-recall.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import type { MomentDoors } from '../../onboarding/moment-host.ts';
import { writeRespTabToUrl } from '../../responses/screen/scope.ts';
import { tryInPage } from '../commands/toolbar-commands.ts';
import { goToChat } from '../creating/chat-door.ts';
import { createInDrive, offeredAiDoors, openAiEdit, openSlidesCreate } from '../creating/drive-create.ts';
import { composerSeed } from '../creating/flow/pending-prompt.ts';
import { exportExplainer } from '../explainers/explainer-doors.ts';
import { displayNameOf } from '../files/item-name.ts';
import { accessibleFolders } from '../files/tree/accessible-folders.ts';
import { showComments } from '../open-page/comments/comments-shown.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { peopleOnPage } from '../open-page/together/people-on-page.ts';
import { openCreateView } from '../place/create-view.ts';
import { findRecentPage } from '../rail/recent-page.ts';
import { openResponsesForPage } from '../responses/responses-view.ts';
import { onShare } from '../sharing/share-doors.ts';

const SOURCE = 'whats_new';

export const MOMENT_DOORS: MomentDoors = {
  openPage: (path) => handleOpenFilePath(path, { explicit: true }),
  openComposer(prompt) {
    // The field begins with what they have typed there themselves, and haven't sent.
    if (prompt && recallRequest() === null) composerSeed.set(prompt);
    void openCreateView();
  },
  openAiEdit,
  openSlidesCreate,
  openChat: (prompt = '') => goToChat(prompt, { entry: SOURCE }),
  openVideoCreate: () => createHere('video-ai'),
  openExplainerExport: (path) => void exportExplainer(path, displayNameOf(path)),
  openResponsesAnalysis({ pageId, filePath }) {
    openResponsesForPage({ id: pageId }, filePath);
    writeRespTabToUrl('analysis');
  },
  findRecentPage,
  openShare: onShare,
  openComments: () => showComments(true),
  newImage: (prompt) => createHere('images-ai', prompt),
  spotlight: (body, nonce) => toEditorFrame('discover:spotlight', { body, nonce }),
  canMake: (what) => offeredAiDoors().includes(what === 'video' ? 'video-ai' : 'images-ai'),
  peopleOnPage: peopleOnPage.get,
  folders: () => accessibleFolders().flat,
  tryInPage,
};

function createHere(kind: 'video-ai' | 'images-ai', initialPrompt?: string): void {
  const folder = activeWorkspace.get()?.slug;
  if (folder) createInDrive(kind, folder, { source: SOURCE, initialPrompt });
}
