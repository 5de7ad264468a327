// Takes up what another part of the app has left for the chat.
import { type ChatPrefillRequest, takeChatRequest } from '../../core/chat-prefill.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { attachFiles, attachLink, attachMaterials, whenUploaded } from '../composer/attachments.ts';
import { focusDock } from '../composer/dock.tsx';
import { chat, threadKey } from '../store/chat-store.ts';
import { setConversationTarget } from '../store/conversation-target.ts';
import { changeDraft } from '../store/drafts.ts';
import { type SayHost, say } from './say.ts';

export interface PrefillHost extends SayHost {
  onGoThread(id: string): void;
  /** Begins a film of these. */
  onVideo(key: string, video: NonNullable<ChatPrefillRequest['video']>, brief: string): void;
  /** Goes on with what the open conversation was to build. */
  onResume(): void;
}

const log = createLogger('chat');

/** Answers whether there was something. */
export function takePrefill(host: PrefillHost): boolean {
  const request = takeChatRequest();
  if (!request) return false;
  void follow(request, host);
  return true;
}

async function follow(request: ChatPrefillRequest, host: PrefillHost): Promise<void> {
  const {
    text,
    send,
    files,
    links,
    materialIds,
    target,
    threadId = '',
    resumeBuild,
    help,
    entry,
    video,
  } = request;
  // Each wish begins a conversation of its own, unless it names one.
  if (threadId !== chat.get().currentId) host.onGoThread(threadId);
  const key = threadKey();
  if (target) setConversationTarget(target);
  if (help || entry) changeDraft(key, { ...(help && { help }), ...(entry && { entry }) });
  if (video) return host.onVideo(key, video, text);
  if (resumeBuild) return whenOpen(threadId, host.onResume);
  focusDock();
  const goesAlone = send && files.length + links.length + materialIds.length === 0;
  if (goesAlone) return say(host, text, '', 'elsewhere');
  if (text) changeDraft(key, (draft) => ({ text: [draft.text, text].filter(Boolean).join('\n') }));
  if (materialIds.length > 0) await attachMaterials(materialIds, host.slug, key);
  if (files.length > 0) await attachFiles(files, key);
  const missing: string[] = [];
  for (const link of links)
    await attachLink(link, host.slug, key).catch((error) => {
      log.warn('link not attached', String(error).slice(0, 120));
      missing.push(link);
    });
  // Without it, the answer would be made up. The words wait in the field.
  if (missing.length > 0) {
    const message = t('chat.linkMissing', { link: missing.join(', ') });
    return changeDraft(key, { refusal: { code: 'link', message } });
  }
  if (send && (await whenUploaded(key)) && threadKey() === key) await say(host);
}

function whenOpen(threadId: string, act: () => void): void {
  const look = () => {
    const { open, openFailed, currentId } = chat.get();
    if (open?.id !== threadId && !openFailed && currentId === threadId) return;
    end();
    if (open?.id === threadId) act();
  };
  const end = chat.subscribe(look);
  look();
}
