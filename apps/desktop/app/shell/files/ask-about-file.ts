// Takes a file to the chat, where the person says what they want to know of it.
import { leafOf } from '#shared/files/drive-path.ts';
import { chatFeature } from '../../chat/chat-feature.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { fetchFileBytes } from '../../core/service/file-bytes.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { goToChat, isChatRefused } from '../creating/chat-door.ts';
import { place } from '../place/place.ts';

/** Undefined where there is no chat. */
export function fileQuestion(filePath: string): (() => void) | undefined {
  return chatFeature.get().on ? () => void askAboutFile(filePath) : undefined;
}

async function askAboutFile(filePath: string): Promise<void> {
  if (isChatRefused(() => void askAboutFile(filePath))) return;
  // Whoever has gone on to something else isn't called away from it.
  const isStillThere = () => place.get().viewedFile === filePath;
  try {
    const file = new File([await fetchFileBytes(filePath)], leafOf(filePath));
    if (isStillThere()) goToChat('', { files: [file] });
  } catch {
    if (isStillThere()) showToast(t('filesViewer.notLoaded'), { kind: 'error', code: 'not_read' });
  }
}
