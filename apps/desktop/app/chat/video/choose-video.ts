// The person has said which kind of film a reply's is to be.
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { chatApi } from '../client/chat-api.ts';
import { putHandoff } from '../store/chat-store.ts';
import type { ChatHandoff } from '../store/turn.ts';

const log = createLogger('chat-video-kind');

/** `start` goes on with what the choice has made of the hand-off. Never fails. */
export async function chooseVideo(
  threadId: string,
  messageId: string,
  kind: string,
  start: (threadId: string, handoff: ChatHandoff, materialIds: readonly string[]) => void,
): Promise<void> {
  try {
    const { handoff, materialIds } = await chatApi.videoChoice(threadId, messageId, kind);
    putHandoff(threadId, messageId, handoff);
    start(threadId, handoff, materialIds);
  } catch (error) {
    log.warn('choice failed', String(error).slice(0, 120));
    showToast(t('chat.error.generic'), { kind: 'error', code: 'video_choice' });
  }
}
