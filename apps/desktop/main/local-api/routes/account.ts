// Who the person is and which workspaces they have. The workspace on this computer opens without an account and
// without a network, so there is always an answer.
import { userInfo } from 'node:os';
import { LOCAL_WORKSPACE_ID, LOCAL_WORKSPACE_SLUG } from '#shared/files/local-key.ts';
import type { FlagRoutes } from '#shared/service/platform-flags.ts';
import type { LocalIdentity, LocalUser } from '#shared/shell/local-identity.ts';
import { json, type LocalApiAnswer, privateModeRefusal } from '../answers.ts';
import type { ApiCall, RouteTable, TableFor } from '../api-call.ts';

/** The few questions that are passed on to the service. They never fail: a failure is an answer too. */
export interface CloudReads {
  /** A path below "/api/v1" with its query. */
  get(path: string): Promise<CloudAnswer>;
  account(method: string, path: string, body?: unknown): Promise<CloudAnswer>;
}

export interface CloudAnswer {
  status: number;
  contentType: string;
  body: Uint8Array;
}

type AccountTable = RouteTable & TableFor<Pick<FlagRoutes, 'GET /platform-flags/client'>>;

export function accountRoutes(identity: () => LocalIdentity, cloud: CloudReads | null): AccountTable {
  async function profile(call: ApiCall): Promise<LocalApiAnswer> {
    if (!cloud) return privateModeRefusal();
    return passedOn(await cloud.account(call.method, call.path, call.body ? call.json() : undefined));
  }

  return {
    async 'GET /auth/me'(call) {
      const { user } = identity();
      const answer = user && cloud ? await cloud.account('GET', call.path) : null;
      if (answer && answer.status < 300) return passedOn(answer);
      const { seenAnnouncements } = identity();
      return json(200, { ...personOf(identity()), seenAnnouncements });
    },
    // What the service would switch on, and this computer can do by itself.
    'GET /platform-flags/client': async () => json(200, { slidesVideo: true, teammate: true }),

    'GET /account/profile': profile,
    'POST /account/profile': profile,
    'PUT /account/profile': profile,
    'PATCH /account/profile': profile,

    async 'GET /workspaces'() {
      const { localName, cloudWorkspaces } = identity();
      const local = {
        id: LOCAL_WORKSPACE_ID,
        publicId: LOCAL_WORKSPACE_ID,
        slug: LOCAL_WORKSPACE_SLUG,
        name: localName,
        role: 'OWNER',
        kind: 'LOCAL',
        memberCount: 1,
        avatarUrl: null,
      };
      const remote = cloudWorkspaces.map(({ id, slug, publicId, name, kind }) => ({
        id,
        slug,
        publicId: publicId || slug,
        name,
        role: 'USER',
        kind: kind || 'STANDARD',
        remote: true,
        avatarUrl: null,
      }));
      return json(200, [local, ...remote]);
    },
  };
}

export function passedOn({ status, contentType, body }: CloudAnswer): LocalApiAnswer {
  return {
    status,
    headers: { 'Content-Type': contentType || 'application/octet-stream' },
    body: new Uint8Array(body),
  };
}

/** Whoever has signed in, or else the person who uses this computer. */
export function personOf({ user }: LocalIdentity): LocalUser {
  return user ?? { id: 'local', displayName: accountName(), email: null };
}

function accountName(): string {
  try {
    return userInfo().username;
  } catch {
    return '';
  }
}
