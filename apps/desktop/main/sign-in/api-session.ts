// The person's credential for the service, as the app in the main window holds it. The main process needs it too: for
// its own questions to the service, and to know whose Private Mode setting counts.
import { deviceAiLog } from '#shared/device-ai/device-log.ts';
import { Hearers } from '../../platform/hearers.ts';
import type { Contents, DesktopHost, Off, Partition } from '../../platform/host.ts';

const LONGEST_CREDENTIAL = 16_384;

/** Each contents is answered for its own storage partition. */
export interface ApiSession {
  /** Lets a contents' own work use the credential, as long as the contents lives. */
  trust(contents: Contents): void;
  /** The account behind the credential; null without one, and for a contents that isn't trusted. */
  account(contents: Contents): string | null;
  credential(contents: Contents): string | null;
  onChange(contents: Contents, hear: () => void): Off;
  /** For the main process's own questions to the service. */
  credentialSource(): string | null;
}

class ApiSessionAuth {
  credential: string | null = null;
  readonly trusted = new Set<Contents>();
  readonly changed = new Hearers<[]>();
}

export function registerApiSessionAuth(host: DesktopHost, mainContents: () => Contents | null): ApiSession {
  const sessions = new Map<Partition, ApiSessionAuth>();

  function sessionOf(partition: Partition): ApiSessionAuth {
    let session = sessions.get(partition);
    if (!session) sessions.set(partition, (session = new ApiSessionAuth()));
    return session;
  }

  function trust(contents: Contents): void {
    const { trusted } = sessionOf(contents.partition);
    if (trusted.has(contents)) return;
    trusted.add(contents);
    contents.on('gone', () => trusted.delete(contents));
  }

  function credential(contents: Contents): string | null {
    const session = sessionOf(contents.partition);
    return session.trusted.has(contents) ? session.credential : null;
  }

  host.handle('auth:sync-cookie', ({ contents, topFrame }, sent) => {
    if (contents !== mainContents() || !contents.isAlive() || !topFrame) {
      deviceAiLog.warn('api-cookie-sender-denied');
      throw new Error('Auth cookie sender denied');
    }
    if (sent !== null && !isCredential(sent)) throw new Error('Invalid auth credential');
    trust(contents);
    const session = sessionOf(contents.partition);
    session.credential = sent;
    session.changed.tell();
  });

  return {
    trust,
    credential,
    account: (contents) => accountOfCredential(credential(contents)),
    onChange: (contents, hear) => sessionOf(contents.partition).changed.add(hear),
    credentialSource: () => sessionOf('cloud').credential,
  };
}

/** The service made the credential and checks it; here it only tells whose it is. */
export function accountOfCredential(credential: string | null): string | null {
  try {
    const payload = JSON.parse(Buffer.from(credential?.split('.')[1] ?? '', 'base64url').toString());
    return typeof payload?.sub === 'string' && payload.sub ? payload.sub : null;
  } catch {
    return null;
  }
}

/** It goes into a header: nothing in it may end one. */
function isCredential(sent: unknown): sent is string {
  return typeof sent === 'string' && sent.length <= LONGEST_CREDENTIAL && /^[^\s;\0-\x1f\x7f]+$/.test(sent);
}
