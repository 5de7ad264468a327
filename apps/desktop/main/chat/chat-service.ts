// Joins the chats to the local API. Their code is loaded with the first request for one.
import type { ServiceRoute } from '../local-api/local-api.ts';
import type { LocalChats, LocalChatsOptions } from './local-chats.ts';

/** The routes for files leave what was attached to messages to the chats. */
const OWN = /^\/(?:chat(?:\/|$)|uploads\/lup_|media\/raw\/[^/]+\/\.lumivex\/)/;

export interface ChatService {
  route: ServiceRoute;
  /** Where one of the person's own attachments lies; null when it is gone. */
  uploadFile(id: string): Promise<{ abs: string; name: string } | null>;
}

export function chatService(options: LocalChatsOptions): ChatService {
  let loading: Promise<LocalChats> | undefined;
  const chats = () => (loading ??= import('./local-chats.ts').then((loaded) => new loaded.LocalChats(options)));
  return {
    route: async (call) => (OWN.test(call.path) ? (await chats()).route(call) : null),
    uploadFile: async (id) => (await chats()).uploads.uploadFile(id),
  };
}
