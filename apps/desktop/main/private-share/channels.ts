// What the view of the local workspace may ask of private sharing. Nothing of it is loaded before there are a service and
// a person. Only the view's own page is answered.
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { ShareRole } from '#shared/crypto/share/manifest.ts';
import { relFromKey } from '#shared/files/local-key.ts';
import type { InvokeChannel } from '#shared/shell/channels.ts';
import type { LocalIdentity } from '#shared/shell/local-identity.ts';
import type { LandedPackage, PrivateSharing, ShareAnswer } from '#shared/shell/private-share.ts';
import type { CloudCopyAnswer } from '#shared/shell/shell-capabilities.ts';
import { listIn } from '#shared/values/given.ts';
import type { Contents, DesktopHost, Sender } from '../../platform/host.ts';
import type { LocalComments } from '../comments/local-comments.ts';
import type { LocalDatasets } from '../data/local-datasets.ts';
import { codeOf } from '../files/atomic-write.ts';
import type { CloudReadsOptions } from '../local-view/cloud-reads.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { SharePerson } from './context.ts';
import type { CommentKeys } from './keys/comment-keys.ts';
import type { AccountKeyStore } from './keys/key-store.ts';
import type { PinStore } from './keys/pin-store.ts';
import { receiveRun, words } from './receive-run.ts';
import type { ShareService } from './share-service.ts';

export interface PrivateShareOptions {
  host: DesktopHost;
  /** Without one, nothing here does anything. */
  service: CloudReadsOptions | undefined;
  /**
   * Asked anew at each use, as another person may sign in while the handlers stay registered.
   */
  identity: () => LocalIdentity;
  localContents: () => Contents | null;
  store: LocalStore;
  comments: LocalComments;
  datasets: LocalDatasets;
  commentKeys: CommentKeys;
}

export interface PrivateSharingHost {
  /** The person at this computer may be another one now. */
  identityBound(): void;
  viewOpened(): void;
  sharing(): PrivateSharing;
}

/**
 * The channel test moves its clock by this same span, so the two change together.
 */
const RECEIVE_EVERY_MS = 30_000;
/**
 * These limits cut a request's lists down instead of refusing it: of 25 proper addresses the first
 * 20 are looked up.
 */
const PEOPLE_MAX = 20;
const FILES_MAX = 2000;
const NOTE_MAX = 500;

/**
 * Registers the handlers and keeps, in its closure, the one account in use, its state and the
 * packages not yet told. Handlers made by `answer` and the receiving run get their service through
 * `shareService`, so an account change is noticed there, at the next request or run.
 */
export function registerPrivateShareIPC(options: PrivateShareOptions): PrivateSharingHost {
  const { host, service, identity, localContents, store, commentKeys } = options;
  const folder = join(host.app.userData, 'keys');
  let keyStore: AccountKeyStore | null = null;
  // Service and pins belong to the same user id and are replaced together, so that comments aren't
  // checked against another account's pins.
  let current: { userId: string; service: ShareService; pins: PinStore } | null = null;
  let state: PrivateSharing = service ? 'signed-out' : 'no-service';
  /** Landed while nobody listened: before the view was first opened, or while it was closed. */
  let unheard: LandedPackage[] = [];
  // Set once a view has asked for what landed. Until then it may not listen yet, and a message to
  // it could be lost.
  let listener: Contents | null = null;
  let building: Promise<ShareService | null> = Promise.resolve(null);

  const run = receiveRun({ service: shareService, landed: tellView });

  function me(): SharePerson | null {
    const { user } = identity();
    if (!user) return null;
    // Empty texts fall through as well as missing ones: without a display name, the part of the
    // e-mail before the @ is taken, and 'Someone' if that is empty too.
    return { id: user.id, name: user.displayName || user.email?.split('@')[0] || 'Someone', email: user.email };
  }

  /** One account at a time; requests that come together share the making. */
  function shareService(): Promise<ShareService | null> {
    // Each call queues its own build behind the former one, so two builds never run at once and a
    // second call finds what the first has made. The catch keeps one failed build from failing all
    // later ones.
    building = building.catch(() => null).then(build);
    return building;
  }

  async function build(): Promise<ShareService | null> {
    const person = me();
    if (!service) return null;
    if (!person || !(await service.credential())) {
      state = 'signed-out';
      if (!person) commentKeys.use(null);
      return null;
    }
    if (current?.userId === person.id) return current.service;
    const [{ AccountKeyStore }, { PinStore }, { ShareService }, { serviceClient }] = await Promise.all([
      import('./keys/key-store.ts'),
      import('./keys/pin-store.ts'),
      import('./share-service.ts'),
      import('./service-client.ts'),
    ]);
    // One key store serves all accounts, told apart by user id; `publishPins` peeks into it later
    // without warming it again.
    keyStore ??= new AccountKeyStore(folder, host.secrets);
    const keys = await keyStore.warm(person.id);
    if (!keys) {
      state = 'no-keys';
      return null;
    }
    state = 'ready';
    // The user id in the file name keeps the pins of several accounts on one computer apart; the
    // device file below does the same.
    const pins = new PinStore(join(folder, `${person.id}.pins.json`));
    const made = new ShareService({
      api: serviceClient(service),
      me,
      keys: () => keys,
      pins: () => pins,
      store,
      comments: options.comments,
      datasets: options.datasets,
      deviceName:
        hostname()
          .replace(/\.local$/, '')
          .slice(0, 60) || 'Computer',
      platform: process.platform,
      deviceFile: join(folder, `${person.id}.device.json`),
      log: (line) => console.info(line),
      pinsChanged: () =>
        void publishPins().catch((error) => console.warn(`[private-share] keys not read: ${words(error, 80)}`)),
    });
    // What landed for the former account isn't shown to the next one. At the first build there is
    // no former account, and nothing is dropped.
    if (current) unheard = [];
    // Has to be set before the pins are published: `publishPins` reads it and returns early
    // without it.
    current = { userId: person.id, service: made, pins };
    await publishPins();
    return made;
  }

  /** Comments are checked against the keys that are known now. */
  async function publishPins(): Promise<void> {
    // Takes the keys from what is already there and doesn't ask `shareService`: `build` awaits
    // this method, so a wait for the queue of builds would be a wait for itself.
    const keys = current && keyStore?.peek(current.userId);
    if (!current || !keys) return;
    const [{ verifySignature }, { signText }] = await Promise.all([
      import('#shared/crypto/signatures.ts'),
      import('./sign-text.ts'),
    ]);
    commentKeys.use({
      userId: current.userId,
      signPublicKey: keys.signPublicKey,
      sign: signText(keys.signSecretKey),
      verify: verifySignature,
      pinnedSignKeys: await current.pins.signKeys(),
    });
  }

  async function tellView(received: LandedPackage[]): Promise<void> {
    // The keys come before the message, so that a view which reads comments on hearing of it finds
    // them checked against the newest pins.
    await publishPins();
    const contents = localContents();
    // Only the contents that last asked for landed packages are told. If two land while the view
    // is closed, both wait in `unheard`, and the next 'private-share:landed' hands them over.
    if (contents?.isAlive() && contents === listener) contents.send('private-share:changed', { received });
    else unheard.push(...received);
  }

  // The contents alone aren't enough: a frame inside the view shares them, and it is refused.
  function fromView({ topFrame, contents }: Sender): boolean {
    return topFrame && contents === localContents();
  }

  /** Every failure is an answer; `refused` gives the one for a caller, a person or a request that doesn't fit. */
  function answer<Request extends object, T>(
    channel: InvokeChannel,
    refused: { sender: T; service: T; request: T; failure: T; tooLarge: T },
    read: (sent: Record<string, unknown>) => Request | null,
    work: (sharing: ShareService, request: Request) => Promise<T>,
  ): void {
    const verb = VERBS[channel] ?? channel;
    host.handle(channel, async (from, sent) => {
      if (!fromView(from)) return refused.sender;
      try {
        // The order decides which refusal is given: a stranger causes no build, and somebody
        // signed out who sends a bad path hears about the service, not about the path.
        const sharing = await shareService();
        if (!sharing) return refused.service;
        // Object() makes an empty object of null or undefined, so the readers can take fields from
        // whatever was sent.
        const request = read(Object(sent) as Record<string, unknown>);
        return request ? await work(sharing, request) : refused.request;
      } catch (error) {
        console.warn(`[private-share] ${verb} failed: ${words(error, LONG.has(verb) ? 120 : 80)}`);
        return codeOf(error) === 'too-large' ? refused.tooLarge : refused.failure;
      }
    });
  }

  // For work that ends with a refusal instead of an error; what is thrown gets logged in `answer`.
  function logged(what: string, { ok, error, detail }: ShareAnswer): void {
    if (ok) return;
    console.warn(`[private-share] ${what} not done: ${error}`, String(detail ?? '').slice(0, 120));
  }

  const no = (error: string): ShareAnswer => ({ ok: false, error });
  const refusals = (noService: string, badRequest: string) => ({
    sender: no('denied'),
    service: no(noService),
    request: no(badRequest),
    failure: no('failed'),
    tooLarge: no('too-large'),
  });
  // For channels whose view gets the same value whatever went wrong; the reason is then at most in
  // the log.
  const nothing = <T>(value: T) => {
    return { sender: value, service: value, request: value, failure: value, tooLarge: value };
  };

  answer('private-share:prepare', refusals('signed-out', 'path'), withItem, async (sharing, { rel, sent }) => ({
    ok: true,
    ...(await sharing.prepare(await sharing.itemToShare(rel), {
      includeAnswers: Boolean(sent.includeAnswers),
    })),
  }));

  answer(
    'private-share:lookup',
    nothing<Awaited<ReturnType<ShareService['lookup']>>>([]),
    ({ emails }) => {
      // Other values go before the list is cut, so they use up no places: 25 entries with 6 that
      // aren't texts leave 19 to look up. None left counts as a bad request.
      const texts = listIn(emails).filter((email) => typeof email === 'string');
      return texts.length ? { emails: texts.slice(0, PEOPLE_MAX) } : null;
    },
    (sharing, { emails }) => sharing.lookup(emails),
  );

  answer('private-share:send', refusals('failed', 'not-found'), withItem, async (sharing, { rel, sent }) => {
    const people = listIn(sent.people)
      .map((one) => Object(one) as Record<string, unknown>)
      .filter(({ email }) => typeof email === 'string' && email)
      .slice(0, PEOPLE_MAX)
      .map(({ email, role }) => ({ email: email as string, role: roleOf(role) }));
    const done = await sharing.send(await sharing.itemToShare(rel), people, {
      includeAnswers: Boolean(sent.includeAnswers),
      ...(typeof sent.note === 'string' ? { note: sent.note } : {}),
    });
    logged('send', done);
    // Keys that were pinned during the sending count for comments from here on, without waiting
    // for the next run.
    if (done.ok) await publishPins();
    return done;
  });

  answer(
    'private-share:status',
    nothing<Awaited<ReturnType<ShareService['status']>>>(null),
    withItem,
    (sharing, { rel }) => sharing.statusAt(rel),
  );

  answer('private-share:update', refusals('not-found', 'not-found'), withItem, async (sharing, { rel }) => {
    const done = await sharing.update(await sharing.itemOf(rel));
    logged('update', done);
    return done;
  });

  answer('private-share:stop', nothing<ShareAnswer>({ ok: false }), withItem, async (sharing, { rel }) =>
    sharing.stop(await sharing.itemOf(rel)),
  );

  answer(
    'private-share:reply',
    refusals('not-found', 'not-found'),
    withItem,
    async (sharing, { rel, sent }) => {
      const note = typeof sent.note === 'string' ? sent.note.slice(0, NOTE_MAX) : undefined;
      const options = { note, includeAnswers: Boolean(sent.includeAnswers) };
      const done = await sharing.reply(await sharing.itemOf(rel), options);
      logged('send back', done);
      return done;
    },
  );

  answer(
    'private-share:review',
    nothing<Awaited<ReturnType<ShareService['reviewData']>>>(null),
    withPackage,
    (sharing, { shareId, packageId }) => sharing.reviewData(shareId, packageId),
  );

  answer('private-share:apply', refusals('bad-request', 'bad-request'), withPackage, (sharing, request) => {
    const { decision, pages, takeFiles } = request.sent;
    // Checked by name, so that no other word reaches `applyReview`; the types of the two ids were
    // checked in `withPackage`.
    if (decision !== 'accept' && decision !== 'copy' && decision !== 'discard') {
      return Promise.resolve(no('bad-request'));
    }
    const texts = Object.entries(Object(pages)).filter(
      (page): page is [string, string] => typeof page[1] === 'string',
    );
    return sharing.applyReview(request.shareId, request.packageId, {
      decision,
      pages: Object.fromEntries(texts),
      takeFiles: listIn(takeFiles)
        .filter((path) => typeof path === 'string')
        .slice(0, FILES_MAX),
    });
  });

  // Asking also makes the caller the listener, even when there is no news. The list is swapped for
  // an empty one in the same step, so a package is handed over once.
  host.handle('private-share:landed', (from): LandedPackage[] => {
    if (!fromView(from)) return [];
    listener = from.contents;
    const news = unheard;
    unheard = [];
    return news;
  });

  host.handle('local-ws:copy-to-cloud', async (from, sent): Promise<CloudCopyAnswer> => {
    const { key, slug } = Object(sent) as { key?: unknown; slug?: unknown };
    // The target comes from the person's own workspaces and not from the request: a slug that
    // isn't among them is denied.
    const to = identity().cloudWorkspaces.find((workspace) => workspace.slug === slug);
    if (!fromView(from) || !service || !to) return { ok: false, error: 'denied' };
    try {
      const credential = await service.credential();
      if (!credential) return { ok: false, error: 'signed-out' };
      const { snapshotPage, uploadSnapshot } = await import('./cloud-copy.ts');
      const access = { fetch, apiOrigin: service.origin, credential, usageHeaders: service.usageHeaders };
      // Inside the try because `relFromKey` throws on a key that it doesn't accept; the answer is
      // then 'failed'.
      const page = await snapshotPage(store, relFromKey(key));
      return { ok: true, ...(await uploadSnapshot(access, page, to)), leftOut: page.leftOut };
    } catch (error) {
      const why = words(error, 120);
      console.warn(`[private-share] copy to a workspace failed: ${why}`);
      // Errors of `call` end with the HTTP status, as in 'copy media 413', which is how a body too
      // large for the service is told from other failures.
      return { ok: false, error: why.endsWith(' 413') ? 'too-large' : 'failed' };
    }
  });

  if (service) {
    // Also while nobody looks at the workspace on this computer: others wait for the keys of what was shared with them.
    const timer = setInterval(() => void run(), RECEIVE_EVERY_MS);
    // The timer alone doesn't keep the process running.
    timer.unref();
    host.onQuit(() => clearInterval(timer));
  }

  return {
    // Gives what the last build found and starts none itself; before the first one it is
    // 'signed-out', or 'no-service' without a service.
    sharing: () => state,
    identityBound: () => void run(),
    viewOpened: () => void run(),
  };
}

const VERBS: Partial<Record<InvokeChannel, string>> = {
  'private-share:prepare': 'prepare',
  'private-share:lookup': 'lookup',
  'private-share:send': 'send',
  'private-share:status': 'status',
  'private-share:update': 'update',
  'private-share:stop': 'stop',
  'private-share:reply': 'send back',
  'private-share:review': 'review',
  'private-share:apply': 'apply',
};
/**
 * Holds verbs and not channel names, so 'send back' must be spelt as in `VERBS`; otherwise its
 * errors are cut at 80 instead of 120.
 */
const LONG = new Set(['send', 'update', 'send back', 'apply']);

/**
 * A key that can't be read becomes null, which `answer` turns into the channel's refusal for a bad
 * request. `sent` goes along for the other fields.
 */
function withItem(sent: Record<string, unknown>): { rel: string; sent: Record<string, unknown> } | null {
  try {
    return { rel: relFromKey(sent.key), sent };
  } catch {
    return null;
  }
}

function withPackage(sent: Record<string, unknown>) {
  const { shareId, packageId } = sent;
  return typeof shareId === 'string' && typeof packageId === 'string' ? { shareId, packageId, sent } : null;
}

/**
 * Whatever isn't known gives the right to view only: 'owner' or a missing role becomes 'view'.
 */
function roleOf(role: unknown): ShareRole {
  return role === 'edit' || role === 'comment' ? role : 'view';
}
