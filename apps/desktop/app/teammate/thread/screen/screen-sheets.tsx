// The sheets that lie over the whole screen. Their code comes with the first one.
import type { ReactNode } from 'react';
import type { ConnectLink } from '#shared/asks/askable/connect-link.ts';
import type { TeammateWorkspaceView } from '#shared/teammate/records/people.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import type { ConnectionsClient } from '../connections/connections-client.ts';
import { W3Slot } from '../extensions/layers.tsx';
import type { SheetName, ThreadEnv } from '../thread-env.ts';
import { PersonSheet, type PersonSheetName } from './person-sheets.tsx';
import { sayInScreen } from './use-thread-env.ts';

const ConnectClientSheet = lazyNamed(
  () => import('../connections/connect-client-sheet.tsx'),
  'ConnectClientSheet',
);
const AcceptConnectionSheet = lazyNamed(
  () => import('../connections/accept-connection-sheet.tsx'),
  'AcceptConnectionSheet',
);

/**
 * Settings are left out, so the compiler refuses to open them through here.
 */
export type OpenSheet = Exclude<SheetName, 'settings'> | PersonSheetName | 'connect' | 'accept';

export interface ScreenSheetsProps {
  sheet: OpenSheet | null;
  tm: TeammateModel;
  /** Null before there is a thread. */
  env: ThreadEnv | null;
  conn: ConnectionsClient;
  /** The invitation that has brought the person. */
  link: ConnectLink | null;
  onClose(): void;
}

/**
 * The order matters: accepting and connecting need no thread and are handled before `env` is
 * required. Below that check, `env` is known to be there.
 */
export function ScreenSheets({ sheet, tm, env, conn, link, onClose }: ScreenSheetsProps): ReactNode {
  const { workspaces, workspaceId } = tm.state;
  // `say` is the screen's own, since there may be no thread environment to take it from.
  const more = { conn, onClose, say: sayInScreen };
  // Nothing is drawn without an invitation, or while connections aren't available.
  if (sheet === 'accept') return link && conn.available && <AcceptConnectionSheet {...more} link={link} />;
  if (sheet === 'connect')
    return <ConnectClientSheet {...more} teams={connectingTeams(workspaces)} workspaceId={workspaceId} />;
  if (!sheet || !env) return null;
  if (sheet === 'block' || sheet === 'codes') return <PersonSheet name={sheet} env={env} onClose={onClose} />;
  // Whatever name is left goes to the share slot, and 'share-theirs' turns it to the other
  // person's side. A new sheet name needs its own branch above, or it ends up here.
  return <W3Slot name="share" env={env} isTheirs={sheet === 'share-theirs'} onClose={onClose} />;
}

/** Those from which the person may connect clients. */
export function connectingTeams(workspaces: readonly TeammateWorkspaceView[]): TeammateWorkspaceView[] {
  // Keeps the order of the workspaces; the result may be empty.
  return workspaces.filter(({ canConnectClients }) => canConnectClients);
}
