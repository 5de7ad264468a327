// In which spaces the person may use the teammate, and what they may do there, as the service's configuration says. Whatever
// it leaves out is allowed to nobody, but for using it at all.
import type { TeammateWorkspaceView } from '#shared/teammate/records/people.ts';

interface Row {
  id: string;
  name: string;
  kind: 'PERSONAL' | 'STANDARD';
  memberCount?: number;
}

export const INVITE = 'teammate-invite';
const CONNECT = 'teammate-connect-client';

/**
 * `enabled` may be one boolean for all, an object by id, or a field of each row. Rows are entered
 * last and win: with `{ a: false }` above and `true` in the row of `a`, `byId` says true and `all`
 * stays null.
 */
export function parseEnabled(config: unknown): { all: boolean | null; byId: Map<string, boolean> } {
  const { enabled } = Object(config) as { enabled?: unknown };
  const one = Object(typeof enabled === 'object' ? enabled : null) as Record<string, unknown>;
  return {
    all: typeof enabled === 'boolean' ? enabled : null,
    byId: booleans([...Object.entries(one), ...rowsOf(config).map((row) => [idOf(row), row.enabled] as const)]),
  };
}

export function parseAutoSend(config: unknown): Map<string, boolean> {
  return switchOf(config, 'autoSendAllowed');
}

export function parseConnectPerms(config: unknown, permission = CONNECT): Map<string, boolean> {
  return booleans(rowsOf(config).map((row) => [idOf(row), fieldsOf(row.permissions)[permission]] as const));
}

/** `legacy` gives the list of workspaces where the configuration doesn't say of what kind they are. */
export async function workspacesFromConfig(
  config: unknown,
  legacy: () => Promise<unknown>,
): Promise<TeammateWorkspaceView[]> {
  // Only a missing list is a failure. An empty one passes, and gives no spaces without asking
  // `legacy`.
  if (!Array.isArray(fieldsOf(config).workspaces)) throw new Error('[teammate-config] no workspaces in config');
  const own = rowsOf(config);
  // A single row without a kind is enough to take all rows from `legacy`. The permissions and
  // switches below are still read from `config` and matched by id.
  const rows = own.every(({ kind }) => typeof kind === 'string') ? own : rowsOf(await legacy());
  const { all, byId } = parseEnabled(config);
  const sending = parseAutoSend(config);
  const changing = switchOf(config, 'canChangeSettings');
  const connecting = parseConnectPerms(config);
  const inviting = parseConnectPerms(config, INVITE);
  return rows.flatMap((row) => {
    const { id, ...facts } = readRow(row);
    if (!id) return [];
    // Where the configuration says nothing, this is false and spreads to no field at all, so a
    // reader can tell "not said" from a `false` that was given.
    const given = <Name extends string>(name: Name, values: Map<string, boolean>) =>
      values.has(id) && ({ [name]: values.get(id) } as Record<Name, boolean>);
    // For `enabled` the space's own value comes first, then the one for all, then true. `??` lets
    // a false stand: false for the space and true for all gives false.
    return [
      {
        id,
        ...facts,
        enabled: byId.get(id) ?? all ?? true,
        ...given('canConnectClients', connecting),
        ...given('canInvite', inviting),
        ...given('autoSendAllowed', sending),
        ...given('canChangeSettings', changing),
      },
    ];
  });
}

/** Free bytes for what the browser keeps, or null where it doesn't say. */
export async function storageRoom(
  estimate: (() => Promise<StorageEstimate>) | undefined = globalThis.navigator?.storage?.estimate?.bind(
    navigator.storage,
  ),
): Promise<number | null> {
  try {
    const { quota, usage = 0 } = (await estimate?.()) ?? {};
    // Usage above the quota counts as no room: a quota of 100 with 130 used gives 0, not -30.
    return typeof quota === 'number' ? Math.max(0, quota - usage) : null;
  } catch {
    return null;
  }
}

/**
 * Brings a row of either source into one shape. Any kind but `PERSONAL` becomes `STANDARD`, and a
 * `memberCount` that isn't a finite number, such as `"5"`, is left out.
 */
function readRow(row: Record<string, unknown>): Row {
  const { name, kind, memberCount } = row;
  return {
    id: idOf(row),
    name: typeof name === 'string' ? name : '',
    kind: kind === 'PERSONAL' ? kind : 'STANDARD',
    ...(Number.isFinite(memberCount) && { memberCount: Number(memberCount) }),
  };
}

function switchOf(config: unknown, name: string): Map<string, boolean> {
  return booleans(rowsOf(config).map((row) => [idOf(row), row[name]] as const));
}

/**
 * Each row is made an object, so a null among them gives no error: it has no id, and is dropped
 * later for that.
 */
function rowsOf(config: unknown): Record<string, unknown>[] {
  const { workspaces } = fieldsOf(config);
  return Array.isArray(workspaces) ? workspaces.map(fieldsOf) : [];
}

/**
 * `workspaceId` goes before `id` when both are strings. An empty result means that the row has no
 * id.
 */
function idOf({ workspaceId, id }: Record<string, unknown>): string {
  const named = typeof workspaceId === 'string' ? workspaceId : id;
  return typeof named === 'string' ? named : '';
}

const fieldsOf = (value: unknown) => Object(value) as Record<string, unknown>;

/**
 * Only real booleans are kept, so `"true"` or 1 counts as not said. If an id comes twice, its last
 * boolean wins, which `parseEnabled` relies on.
 */
function booleans(entries: readonly (readonly [string, unknown])[]): Map<string, boolean> {
  return new Map(
    entries.filter((entry): entry is [string, boolean] => entry[0] !== '' && typeof entry[1] === 'boolean'),
  );
}
