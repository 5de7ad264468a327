// Firms and their clients: who may ask whom across workspaces.

export interface Connection {
  id: string;
  /** Mine in it. */
  side: 'firm' | 'client';
  /** "PENDING" until the client has accepted. */
  status: 'PENDING' | 'ACTIVE' | 'REVOKED' | 'EXPIRED';
  firm: { workspaceId: string; name: string };
  /** The other person, once they are known. */
  person: { userId: string; displayName: string; avatarUrl: string | null } | null;
  /** The name that the firm gave its client. */
  label: string | null;
  /** What the firm is to its client. */
  role: string | null;
  createdAt: string;
}

export interface ConnectionInvite {
  workspaceId: string;
  label: string;
  role: string;
  email: string | null;
}

export interface ConnectionsClient {
  /** The service has connections. */
  available: boolean;
  /** Those that are over are left out. */
  list: readonly Connection[];
  /** Fails with the service's status. */
  invite(invite: ConnectionInvite): Promise<{ id: string; link: string }>;
  renewLink(connectionId: string): Promise<{ link: string }>;
  revoke(connectionId: string): Promise<void>;
}

/** Where the service has none. */
export const NO_CONNECTIONS: ConnectionsClient = {
  available: false,
  list: [],
  invite: () => Promise.reject(new Error('[teammate-conn] not available')),
  renewLink: () => Promise.reject(new Error('[teammate-conn] not available')),
  revoke: () => Promise.reject(new Error('[teammate-conn] not available')),
};
