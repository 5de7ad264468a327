// Who the person is in the cloud, as the main window last said. It is kept in the user-data folder, so that the
// workspace on this computer knows its person without a network too.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { LOCAL_WORKSPACE_ID } from '#shared/files/local-key.ts';
import { isAnnouncementId } from '#shared/service/account.ts';
import {
  type CloudWorkspace,
  DEFAULT_LOCAL_NAME,
  type LocalIdentity,
  type LocalUser,
} from '#shared/shell/local-identity.ts';
import { listIn, objectIn } from '#shared/values/given.ts';
import { atomicWrite, codeOf } from '../files/atomic-write.ts';

const MAX_WORKSPACES = 200;
const MAX_ANNOUNCEMENTS = 500;

export class BoundIdentity {
  readonly #path: string;
  #identity = sanitizeIdentity(null);

  constructor(userData: string) {
    this.#path = join(userData, 'identity.json');
  }

  get current(): LocalIdentity {
    return this.#identity;
  }

  /** A file that can't be read counts as nobody: the main window binds again when it opens. */
  async load(): Promise<void> {
    try {
      this.#identity = sanitizeIdentity(JSON.parse(await readFile(this.#path, 'utf8')));
    } catch (error) {
      if (codeOf(error) !== 'ENOENT') console.warn('[local-ws] identity not read:', shortly(error));
    }
  }

  /** Holds for this run also when it can't be saved. */
  async bind(sent: unknown): Promise<void> {
    this.#identity = sanitizeIdentity(sent);
    const { cloudWorkspaces } = this.#identity;
    const kept = JSON.stringify({ ...this.#identity, workspaces: cloudWorkspaces });
    await atomicWrite(this.#path, kept, { mode: 0o600 }).catch((error) =>
      console.warn('[local-ws] identity not saved:', shortly(error)),
    );
  }
}

/** Takes anything and gives an identity of known fields within their limits. */
export function sanitizeIdentity(sent: unknown): LocalIdentity {
  const { user, workspaces, cloudWorkspaces, localName, seenAnnouncements } = objectIn(sent);
  const ids = listIn(seenAnnouncements).filter((id) => typeof id === 'string' && isAnnouncementId(id));
  return {
    user: userOf(objectIn(user)),
    cloudWorkspaces: listIn(workspaces ?? cloudWorkspaces)
      .slice(0, MAX_WORKSPACES)
      .flatMap((entry) => workspaceOf(objectIn(entry)) ?? []),
    localName: textOf(localName, 60) || DEFAULT_LOCAL_NAME,
    seenAnnouncements: [...new Set(ids as string[])].slice(-MAX_ANNOUNCEMENTS),
  };
}

export function shortly(error: unknown): string {
  return String((error as Error)?.message ?? error).slice(0, 80);
}

function userOf(sent: Record<string, unknown>): LocalUser | null {
  const id = textOf(sent.id, 80);
  if (!id) return null;
  return { id, displayName: textOf(sent.displayName, 200) ?? null, email: textOf(sent.email, 200) ?? null };
}

/** The local workspace's own id and slug are no cloud workspace's. */
function workspaceOf(sent: Record<string, unknown>): CloudWorkspace | null {
  const id = textOf(sent.id, 80);
  const slug = textOf(sent.slug, 120);
  if (!id || !slug || id === LOCAL_WORKSPACE_ID || slug.startsWith('~')) return null;
  const more = {
    publicId: textOf(sent.publicId, 120),
    kind: textOf(sent.kind, 20),
    color: textOf(sent.color, 20),
  };
  const present = Object.entries(more).filter(([, value]) => value !== undefined);
  return { id, name: textOf(sent.name, 200) ?? '', slug, ...Object.fromEntries(present) };
}

function textOf(value: unknown, length: number): string | undefined {
  return typeof value === 'string' ? value.replace(/[\u0000-\u001f]/g, ' ').slice(0, length) : undefined;
}
