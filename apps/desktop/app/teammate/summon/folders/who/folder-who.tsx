// Opens the sheet "Who can ask" for a folder by its path, on the team that fits.
import type { ReactNode } from 'react';
import type { ConnectionsClient } from '../../../thread/connections/connections-client.ts';
import type { ThreadEnv } from '../../../thread/thread-env.ts';
import type { Named } from '../mine/folder-rows.ts';
import { whoSheetTeam } from './who-at-team.ts';
import { WhoCanAskSheet } from './who-can-ask-sheet.tsx';

export interface FolderWhoProps {
  env: Pick<ThreadEnv, 't' | 'locale' | 'tm' | 'host' | 'say' | 'conn'>;
  path: string;
  /** The one on the screen behind it. */
  teamId: string | null;
  onClose(): void;
}

export function FolderWho({ env, path, teamId, onClose }: FolderWhoProps): ReactNode {
  const { tm, conn } = env;
  const folder = tm.state.folders.find((one) => one.path === path);
  if (!folder) return null;
  const teams = tm.state.workspaces.filter(({ kind }) => kind === 'STANDARD');
  const teamIds = teams.map(({ id }) => id);
  const at = whoSheetTeam(folder, teamIds, teamId);
  return (
    <WhoCanAskSheet
      env={env}
      folder={folder}
      team={teams.find(({ id }) => id === at) ?? null}
      teams={teams}
      firms={conn.available ? firmsOf(conn) : null}
      onClose={onClose}
    />
  );
}

/** Those whose client the person is: they may be let in. */
export function firmsOf({ list }: Pick<ConnectionsClient, 'list'>): Named[] {
  return list
    .filter(({ side, status }) => side === 'client' && status === 'ACTIVE')
    .map(({ id, firm }) => ({ id, name: firm.name }));
}
