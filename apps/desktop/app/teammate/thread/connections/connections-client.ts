// Firms and their clients, as the person sees and changes them.
import type {
  Connection,
  ConnectionInvite,
  ConnectPreview,
  Inviter,
} from '#shared/teammate/records/connections.ts';

export type { Connection, ConnectionInvite };

export interface ConnectionsClient {
  /** The service has connections. */
  available: boolean;
  /** Those that are over are left out. */
  list: readonly Connection[];
  /** Fails with the service's status. */
  invite(invite: ConnectionInvite): Promise<{ id: string; link: string }>;
  renewLink(connectionId: string): Promise<{ link: string }>;
  revoke(connectionId: string): Promise<void>;
  /** What a link's invitation says. */
  preview(token: string): Promise<ConnectPreview>;
  /** `fingerprint` is the link's: no other key of the inviter is believed from now on. */
  accept(token: string, inviter: Inviter, fingerprint: string): Promise<{ firm: string }>;
}

const none = () => Promise.reject(new Error('[teammate-conn] not available'));

/** Where the service has none. */
export const NO_CONNECTIONS: ConnectionsClient = {
  available: false,
  list: [],
  invite: none,
  renewLink: none,
  revoke: none,
  preview: none,
  accept: none,
};
