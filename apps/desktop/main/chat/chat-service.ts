// Joins the chats to the local API. Their code is loaded with the first request for one.
import type { ServiceRoute } from '../local-api/local-api.ts';
import type { LocalChats, LocalChatsOptions } from './local-chats.ts';

/** The routes for files leave what was attached to messages to the chats. */
const OWN = /^\/(?:chat(?:\/|$)|uploads\/lup_|media\/raw\/[^/]+\/\.lumivex\/)/;

export function chatService(options: LocalChatsOptions): ServiceRoute {
  let loading: Promise<LocalChats> | undefined;
  return async (call) => {
    if (!OWN.test(call.path)) return null;
    loading ??= import('./local-chats.ts').then((loaded) => new loaded.LocalChats(options));
    return (await loading).route(call);
  };
}
