// A video needs an account. The person's wish waits while they make one, and is then carried on where it was made: in the
// drive, in a page or in the chat.
import { segmentsOf } from '#shared/files/drive-path.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ELEMENT_CREATE_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { expectStart } from '../../generation/elements/expected-starts.ts';
import { openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { requireRealAccount } from '../session/guests/sign-up-ask.ts';
import { sayWithAttached } from './attached-materials.ts';
import { goToChat } from './chat-door.ts';
import { createInDrive } from './drive-create.ts';

export interface VideoFlowContext {
  /** "create", "block", "chat-build", "chat-send" or another way in from the chat. */
  kind: string;
  folderPath?: string;
  pagePath?: string;
  /** What a video block asks for. */
  payload?: unknown;
  threadId?: string;
  text?: string;
}

const log = createLogger('create');

/** True when the person is asked for an account first; the flow opens afterwards. `goOnAt`: see `SignUpAsk`. */
export function videoDoorRefuses(context: VideoFlowContext, goOnAt?: () => string): boolean {
  return requireRealAccount('video', () => void openVideoFlow(context), goOnAt);
}

/** Without a context, the wish came from the create menu. */
export async function openVideoFlow(context: VideoFlowContext | null): Promise<void> {
  const { kind = 'create-menu', text = '', threadId, payload } = context ?? {};
  const folderPath = inActiveWorkspace(context?.folderPath);
  log.info('[video-plan] carry on', kind);
  if (!context || kind === 'create') createInDrive('video-ai', folderPath);
  else if (kind === 'block') await createBlock(inActiveWorkspace(context.pagePath), payload);
  else if (kind === 'chat-build') goToChat('', { threadId, resumeBuild: true });
  else {
    const send = kind === 'chat-send';
    const say = () => goToChat(text, { send, target: { folderPath, kind: 'video' }, threadId });
    // Without a conversation, it was asked for in the composer.
    if (send && !threadId) await sayWithAttached(say);
    else say();
  }
}

/** The workspace may have got another address meanwhile. */
function inActiveWorkspace(path = ''): string {
  const slug = activeWorkspace.get()?.slug;
  return slug ? [slug, ...segmentsOf(path).slice(1)].join('/') : '';
}

async function createBlock(pagePath: string, payload: unknown): Promise<void> {
  const isOpen = () => openFile.get()?.filePath === pagePath;
  const start = () => {
    expectStart(payload);
    sendWindowEvent(ELEMENT_CREATE_EVENT, { channel: 'element-create:start', payload });
  };
  if (isOpen()) {
    start();
    return;
  }
  await handleOpenFilePath(pagePath, { explicit: true, forceEditMode: true });
  if (!isOpen()) return;
  const disarm = onFrameReport('frame:ready', () => {
    disarm();
    if (isOpen()) start();
  });
}
