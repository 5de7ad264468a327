// Joins the chats to the local API. Their code is loaded with the first request for one.
import { existsSync } from 'node:fs';
import type { ServiceRoute } from '../local-api/local-api.ts';
import type { Belonging } from '../workspace/belongings.ts';
import type { LocalChats, LocalChatsOptions } from './local-chats.ts';

/** The routes for files leave what was attached to messages to the chats. */
const OWN = /^\/(?:chat(?:\/|$)|uploads\/lup_|media\/raw\/[^/]+\/\.lumivex\/)/;

export interface ChatService {
  route: ServiceRoute;
  /** Where one of the person's own attachments lies; null when it is gone. */
  uploadFile(id: string): Promise<{ abs: string; name: string } | null>;
  /** What was made in a chat is found from there wherever it goes. */
  belonging: Belonging;
}

export function chatService(options: LocalChatsOptions): ChatService {
  let loading: Promise<LocalChats> | undefined;
  const chats = () => (loading ??= import('./local-chats.ts').then((loaded) => new loaded.LocalChats(options)));
  return {
    route: async (call) => (OWN.test(call.path) ? (await chats()).route(call) : null),
    uploadFile: async (id) => (await chats()).uploads.uploadFile(id),
    belonging: {
      name: 'cards of chats',
      async moved(...move) {
        if (loading || existsSync(await options.store.appPath('chats', 'index.json')))
          await (await chats()).belonging.moved(...move);
      },
      replaced() {},
    },
  };
}
