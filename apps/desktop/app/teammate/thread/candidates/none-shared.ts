// An ask reached the person, but nothing that they share may answer it: whether that is so, and what can be done.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { isShared } from '#shared/teammate/rules/rule-tests.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateState } from '../../model/model-state.ts';
import { foldersForAsk } from '../reach/team-reach.ts';

/** "setup": no folder is shared at all; "elsewhere": perhaps on another computer of theirs; "team": with other teams; "firm": a firm asks its client. */
export type NoneMode = 'setup' | 'elsewhere' | 'team' | 'firm';

/** A folder that the person may let the team ask. */
export interface OfferedFolder {
  /** "elsewhere": another team can ask it already. */
  kind: 'elsewhere' | 'new';
  path: string;
  name: string;
}

export interface NoneCta {
  key: string;
  vars?: { folder?: string; count?: number };
  /** The person picks a folder there. */
  opensSheet?: true;
}

/** Null where something is shared for it, or where this device can't tell. */
export function noneShared(
  { scope, connection, requester, workspaceId, target }: ReceivedAsk,
  { folders, myDevices, device }: Pick<TeammateState, 'folders' | 'myDevices' | 'device'>,
  { shareFolders }: TeammateHost['caps'],
): NoneMode | null {
  // What one's own devices may ask is set with the folders.
  if (!shareFolders || scope === 'self') return null;
  // Another computer has looked in folders that aren't known here.
  if (target.offers.some(({ agentDeviceId }) => agentDeviceId !== device?.id)) return null;
  const asked = scope === 'team' ? 'team' : 'person';
  const reach = {
    scope: asked,
    requesterId: requester.userId,
    workspaceId,
    connectionId: connection?.id,
  } as const;
  if (foldersForAsk(folders, reach).length) return null;
  if (connection) return 'firm';
  if (folders.some(isShared)) return 'team';
  const others = myDevices.some(
    ({ id, kind, revokedAt }) => kind === 'agent' && !revokedAt && id !== device?.id,
  );
  return others ? 'elsewhere' : 'setup';
}

export function noneDockCta(
  mode: NoneMode,
  chosen: readonly Pick<OfferedFolder, 'name'>[],
  hasAny: boolean,
): NoneCta | null {
  if (mode === 'elsewhere') return null;
  if (!hasAny || mode === 'firm') return { key: 'teammate.share.none.choose', opensSheet: true };
  const [first, ...more] = chosen;
  const only = first && !more.length ? { folder: first.name } : null;
  if (mode === 'setup') {
    return only
      ? { key: 'teammate.share.none.ctaSetupOne', vars: only }
      : { key: 'teammate.share.none.ctaSetup', vars: { count: chosen.length } };
  }
  return only ? { key: 'teammate.share.none.ctaOne', vars: only } : { key: 'teammate.share.none.cta' };
}
