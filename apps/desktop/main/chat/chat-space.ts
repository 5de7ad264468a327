// Where chats keep what they make: each has a folder of its own.
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import type { ChatThreadRow } from './chat-files.ts';

export interface ChatSpace {
  /** A folder at the top of the workspace. Nothing in it counts as one of the person's own files. */
  root: string;
  /** The folders that lead from there to the chat's own. */
  folders(thread: Pick<ChatThreadRow, 'publicId' | 'userId' | 'title'>): string[];
}

/** On a person's own disk, a chat's folder goes by its title. */
export const TITLED_CHATS: ChatSpace = {
  root: 'Chats',
  folders: ({ title }) => [fileNameFrom(title) || 'Chat'],
};

export function isInSpace({ root }: ChatSpace, rel: string): boolean {
  return rel === root || rel.startsWith(`${root}/`);
}
