// Who speaks for a firm, and whom they may ask outside of it.
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import type { KeptConnection, TeammateStore } from './teammate-store.ts';

/** Whoever runs the firm's workspace speaks for it. */
export function runs(firm: Workspace | undefined, { id }: { id: string }): boolean {
  return ['OWNER', 'ADMIN'].includes(firm?.roles[id] ?? '');
}

/** The connection by which the person may ask that client; nothing for a colleague. */
export function connectionTo(
  { connections }: TeammateStore,
  firm: Workspace,
  person: { id: string },
  clientId: unknown,
): KeptConnection | undefined {
  if (!runs(firm, person) || firm.roles[String(clientId)]) return undefined;
  return connections.value.find(
    ({ workspaceId, client, status }) =>
      status === 'ACTIVE' && workspaceId === firm.id && client !== null && client === clientId,
  );
}

/** The connection by which either side may send the other a file. The client's other side is whoever has invited them. */
export function connectionBetween(
  store: TeammateStore,
  firm: Workspace,
  person: { id: string },
  otherId: unknown,
): KeptConnection | undefined {
  const isInviter = ({ by }: KeptConnection) => by === otherId && runs(firm, { id: by });
  return (
    connectionTo(store, firm, person, otherId) ??
    store.connections.value.find(
      (one) =>
        one.status === 'ACTIVE' &&
        one.workspaceId === firm.id &&
        one.client === person.id &&
        !firm.roles[person.id] &&
        isInviter(one),
    )
  );
}
