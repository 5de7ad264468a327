// What was made in a chat is found from there wherever it goes. With somebody's own folder, which only a guest's leaves a
// workspace, all their chats go along.
import { adoptChats } from '../../desktop/main/chat/adopted-chats.ts';
import type { LocalChats } from '../../desktop/main/chat/local-chats.ts';
import type { WorkspaceBelonging } from '../workspaces/belongings.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { hasNoChats } from './sample-chats.ts';

const OWN_FOLDER = /^\.chat\/([^/]+)$/;

export function followedChats(
  workspace: Workspace,
  chatsOf: (workspace: Workspace) => Promise<LocalChats>,
): WorkspaceBelonging {
  const { store } = workspace;
  /** Where items have gone in other workspaces, the last ones first. */
  const gone: [from: string, to: string][] = [];
  return {
    name: 'chats',
    async moved(...move) {
      if (!(await hasNoChats(store))) await (await chatsOf(workspace)).belonging.moved(...move);
    },
    replaced() {},
    async carried(from, to) {
      const other = to.workspace.store;
      gone.unshift([store.keyOf(from), other.keyOf(to.rel)]);
      const [before, now] = [from, to.rel].map((rel) => OWN_FOLDER.exec(rel)?.[1]);
      if (!before || !now || (await hasNoChats(store))) return;
      const follow = (key: string): string => {
        const [left, landed] = gone.find(([one]) => `${key}/`.startsWith(`${one}/`)) ?? [
          store.keyOf(''),
          other.keyOf(''),
        ];
        return landed + key.slice(left.length);
      };
      await adoptChats(await chatsOf(workspace), await chatsOf(to.workspace), { before, now, follow });
    },
  };
}
