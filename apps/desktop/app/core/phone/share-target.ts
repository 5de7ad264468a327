// What people share into the app from other apps becomes the beginning of a chat, which they go on with themselves.
import { askForChat, requestChatPrefill } from '../chat-prefill.ts';
import { createLogger } from '../log/logger.ts';
import { translateStandalone } from '../words/translate.ts';

/** What the phone's share sheet hands over. */
export interface SharedItem {
  files?: readonly { name?: string; mime?: string; dataBase64?: string }[];
  url?: string;
  text?: string;
}

export const MAX_FILES = 10;
const LONGEST_TEXT = 4000;

const log = createLogger('native');

export function receiveShared(data: SharedItem): void {
  const files = filesFromShare(data);
  const link = typeof data.url === 'string' && /^https?:\/\//i.test(data.url) ? data.url : null;
  const text = typeof data.text === 'string' ? data.text.trim().slice(0, LONGEST_TEXT) : '';
  if (files.length === 0 && !link && !text) return;
  const starter = translateStandalone('nativeShell.shareStarter');
  requestChatPrefill(text && !link ? `${starter}: ${text}` : starter, undefined, {
    files,
    links: link ? [link] : [],
  });
  log.info('shared into the app', files.length, link !== null, text !== '');
  askForChat();
}

/** A file that can't be read is left out. */
export function filesFromShare({ files }: SharedItem): File[] {
  return (Array.isArray(files) ? files.slice(0, MAX_FILES) : []).flatMap(({ name, mime, dataBase64 }) => {
    try {
      const bytes = Uint8Array.from(atob(dataBase64!), (letter) => letter.charCodeAt(0));
      return [new File([bytes], name || 'Shared file', { type: mime || 'application/octet-stream' })];
    } catch {
      return [];
    }
  });
}
