// Tells people of asks and files where they look while the teammate isn't open: in the app's bell and by mail, as each of
// them wants it.
import { addressOf } from '../accounts/people.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { alertsOf } from './alerts.ts';
import type { TeammateWorld } from './teammate-area.ts';
import type { KeptAsk } from './teammate-store.ts';

export function tellPeople({ store, people, notices, outbox, isThere }: TeammateWorld) {
  const nameOf = (id: string): string => people.find('id', id)?.displayName ?? '';

  return {
    asked(ownerId: string, { id, from }: KeptAsk, workspace: Workspace): void {
      const { askedMe, missedAskEmail } = alertsOf(store, ownerId);
      const deepLink = `/teammate?ask=${id}`;
      const actor = nameOf(from);
      if (askedMe) {
        const about = { workspaceId: workspace.id, resourceId: id, deepLink };
        notices.tell(ownerId, { type: 'teammate_ask', ...about, data: { actor, workspace: workspace.name } });
      }
      const owner = people.find('id', ownerId);
      const email = owner && addressOf(owner);
      // Whoever is there sees it at once.
      if (missedAskEmail && email && !isThere(ownerId)) {
        outbox.send(email, `${actor} has asked you for a file while you were away.`, deepLink);
      }
    },
    arrived({ id, from, workspaceId }: KeptAsk, ownerId: string): void {
      if (from === ownerId || !alertsOf(store, from).fileArrived) return;
      const about = { workspaceId, resourceId: id, deepLink: `/teammate?ask=${id}` };
      notices.tell(from, { type: 'teammate_file', ...about, data: { actor: nameOf(ownerId) } });
    },
  };
}
