// The teammate's agent: what a computer does for its person while others ask for files. It finds them in the folders that
// the person shares, seals what leaves, and takes in what comes. This file joins its parts for one person; nothing of one
// person's reaches the next one.
import { randomUUID } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { errCode } from '#shared/crypto/err-code.ts';
import { newBoxKeys, newSigningKeys } from '#shared/crypto/signatures.ts';
import { AGENT_AREA, AGENT_PARTS, type AgentPart } from '#shared/shell/teammate-agent.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { Secrets } from '../../platform/host.ts';
import type { CloudReadsOptions } from '../local-view/cloud-reads.ts';
import { AccountKeyStore, type AccountKeys } from '../private-share/keys/key-store.ts';
import type { AgentCore, AgentDesk, AgentLog, AgentPerson, Hooks, Part } from './agent-core.ts';
import { AgentError } from './agent-error.ts';
import { AREAS, PARTS, type PartName, type Verbs } from './areas.ts';
import type { FileAddresses } from './file-addresses.ts';
import { keptFile } from './kept-file.ts';
import { type KeptSettings, ownCalls } from './own-calls.ts';
import { openServiceLine, ServiceRefusal } from './service-line.ts';

export const LOCAL_PERSON = 'local';

export interface AgentOptions {
  /** Holds a folder for each person. */
  folder: string;
  secrets: Secrets;
  person: AgentPerson;
  /** Null for the person "local". */
  service: CloudReadsOptions | null;
  deviceName: string;
  platform: string;
  desk: AgentDesk;
  log: AgentLog;
  files: FileAddresses;
  /** An area's event, for every window. */
  tell(area: string, event: unknown): void;
  /** The service doesn't know the person by their credential any more. */
  onSignedOut?(): void;
  /** The person has taken this computer from their devices, here or elsewhere. */
  onLeft?(): void | Promise<void>;
  /** They want it back. */
  onSetUpAgain?(): void | Promise<void>;
}

export interface Agent {
  core: AgentCore;
  /** A window's call, as its bridge sends it. Fails with an `AgentError` that screens tell apart. */
  call(name: string, argument: unknown): Promise<unknown>;
  /** Resolves when nothing of it goes on. */
  end(): Promise<void>;
}

/** Fails with "NO_KEYS" where this system keeps none for somebody who is signed in. */
export async function createAgent(options: AgentOptions): Promise<Agent> {
  const { person, service, log, files, tell } = options;
  if (!isId(person.userId)) throw new AgentError('BAD_PERSON', 400);
  const place = join(options.folder, person.userId);
  const store = <T extends object>(name: string, first: T) => keptFile(join(place, `${name}.json`), first);
  const keys = await keysOf(options);
  const known = await store('device', { id: randomUUID() as string, key: keys.boxPublicKey });
  // Others would take a new key under the old id for somebody else's.
  if (known.value.key !== keys.boxPublicKey) known.value = { id: randomUUID(), key: keys.boxPublicKey };
  await known.keep();
  const settings = await store<KeptSettings>('settings', {
    deviceName: options.deviceName,
    autoSendNotice: true,
    ownReach: 'home',
    ownReachNotice: true,
    ownUnlock: false,
    paused: false,
  });
  const ending = new AbortController();
  const signedOut = () => {
    if (!ending.signal.aborted) options.onSignedOut?.();
  };
  const line =
    service &&
    openServiceLine({
      service,
      deviceId: known.value.id,
      onSignedOut: signedOut,
      // It was removed elsewhere while it ran, which registering anew finds out.
      onUnknownDevice: () => void register(),
    });

  const parts: { [Name in PartName]?: Part<Name> } = {};
  function part<Name extends PartName>(name: Name): Part<Name> {
    const made = parts[name];
    if (!made) throw new AgentError('NOT_HERE', 501, `[teammate-agent] ${name}`);
    return made as Part<Name>;
  }

  const core: AgentCore = {
    person,
    device: { ...keys, id: known.value.id, name: settings.value.deviceName, platform: options.platform },
    service: line,
    settings: settings.value,
    log,
    desk: options.desk,
    ended: ending.signal,
    get folders() {
      return part('folders');
    },
    get search() {
      return part('search');
    },
    get ownFiles() {
      return part('ownFiles');
    },
    get rules() {
      return part('rules');
    },
    get devices() {
      return part('devices');
    },
    get answering() {
      return part('answering');
    },
    get sending() {
      return part('sending');
    },
    get receiving() {
      return part('receiving');
    },
    store,
    async folder(name) {
      const path = join(place, name);
      await mkdir(path, { recursive: true, mode: 0o700 });
      return path;
    },
    tell: (area, event) => void (ending.signal.aborted || tell(area, event)),
    tellHost: (event) => core.tell(AGENT_AREA, event),
    addressOf: (file) => files.add(file),
    beforeOffer: hooks(log),
    afterSend: hooks(log),
  };

  let ended: Promise<void> | null = null;
  const end = () => (ended ??= stop());

  async function stop(): Promise<void> {
    ending.abort();
    line?.end();
    files.clear();
    await Promise.allSettled(Object.values(parts).map((one) => one.end?.()));
  }

  /** Asks are heard once the service knows this device. Never fails. */
  async function register(): Promise<void> {
    for (let wait = 1000; line && !ending.signal.aborted; wait = Math.min(wait * 2, 60_000)) {
      try {
        const { id: deviceId, platform, boxPublicKey: publicKey } = core.device;
        const { deviceName: name } = settings.value;
        const body = { deviceId, name, platform, publicKey, caps: ['look'] };
        await line.ask('POST /teammate/devices', {}, { body: { ...body, kind: 'agent' } });
        return line.connect();
      } catch (error) {
        if (error instanceof ServiceRefusal && error.status === 410)
          return leave().catch((left) => log.warn('[teammate-device] not left', { code: errCode(left) }));
        if (ending.signal.aborted) return;
        log.warn('[teammate-device] not registered', { code: errCode(error) });
        await setTimeout(wait, undefined, { signal: ending.signal, ref: false }).catch(() => {});
      }
    }
  }

  /** This computer is none of the person's devices any more. It forgets its keys, and comes back as a new one. */
  async function leave(): Promise<void> {
    const stopped = end();
    // Whoever starts again is to be a new device, even while parts of this one still end.
    await Promise.all([keyFile(options), join(place, 'device.json')].map((path) => rm(path, { force: true })));
    await stopped;
    await options.onLeft?.();
  }

  const own = ownCalls({
    core,
    settings,
    async signOut(options) {
      // Whoever wants it gone must not be told that it is while it isn't.
      if (Object(options).eraseLearned === true) {
        const { picks, reviews, kin } = core.ownFiles;
        await Promise.all([picks.forget(), reviews.forget(), kin.forgetAll()]);
      }
      await line?.ask('DELETE /teammate/devices/:device', { device: core.device.id });
      await leave();
    },
    setUpAgain: () => options.onSetUpAgain?.(),
  });

  const areas = new Map<string, Promise<Verbs>>();
  async function verbsOf(area: string): Promise<Verbs> {
    const load = Object.hasOwn(AREAS, area) ? AREAS[area] : undefined;
    if (!load) throw new AgentError('UNKNOWN_VERB', 404);
    let verbs = areas.get(area);
    if (!verbs) {
      verbs = load().then((make) => make(core));
      areas.set(area, verbs);
      verbs.catch(() => areas.delete(area));
    }
    return verbs;
  }

  function member(name: string): ((...args: unknown[]) => unknown) | undefined {
    const [owner] =
      Object.entries(AGENT_PARTS).find(([, names]) => (names as readonly string[]).includes(name)) ?? [];
    if (!owner) return undefined;
    const calls = owner === 'agent' ? own : part(owner as Exclude<AgentPart, 'agent'>).calls;
    return calls?.[name as never];
  }

  async function call(name: string, argument: unknown): Promise<unknown> {
    if (ending.signal.aborted) throw new AgentError('SIGNED_OUT', 401);
    const [line = '', area = '', verb = ''] = name.split(':');
    if (line === AGENT_AREA) {
      const answer = member(area);
      if (answer) return answer(...(Array.isArray(argument) ? argument : []));
    } else if (line === 'w3') {
      const verbs = await verbsOf(area);
      if (Object.hasOwn(verbs, verb)) return verbs[verb]!(argument);
    }
    throw new AgentError('UNKNOWN_VERB', 404);
  }

  const names = Object.keys(PARTS) as PartName[];
  for (const name of names) parts[name] = (await (await PARTS[name]!())(core)) as never;
  for (const name of names) {
    void Promise.resolve(parts[name]?.start?.()).catch((error) =>
      log.warn('[teammate-agent] a part did not start', { part: name, code: errCode(error) }),
    );
  }
  void register();
  // It may have been removed while its line was down.
  let wasHere = false;
  line?.on((event) => {
    if (event.type !== 'connection' || !event.connected) return;
    if (wasHere) void register();
    wasHere = true;
  });
  // The person has left it on.
  void import('./nearby/nearby-area.ts')
    .then(async ({ nearbyOf }) => (await nearbyOf(core)).resume())
    .catch((error) => log.warn('[nearby] not on again', { code: errCode(error) }));

  return {
    core,
    async call(name, argument) {
      try {
        return await call(name, argument);
      } catch (error) {
        throw failure(error);
      }
    },
    end,
  };
}

/** Whoever is signed in has keys that this system keeps. Nothing is ever sealed for "local". */
async function keysOf({ folder, secrets, person, service }: AgentOptions): Promise<AccountKeys> {
  if (!service) {
    const [box, sign] = [newBoxKeys(), newSigningKeys()];
    return {
      boxPublicKey: box.publicKey,
      boxSecretKey: box.secretKey,
      signPublicKey: sign.publicKey,
      signSecretKey: sign.secretKey,
    };
  }
  const keys = await new AccountKeyStore(join(folder, 'keys'), secrets).warm(person.userId);
  if (!keys) throw new AgentError('NO_KEYS', 503);
  return keys;
}

function keyFile({ folder, person }: AgentOptions): string {
  return join(folder, 'keys', `${person.userId}.keys`);
}

function hooks<Given extends unknown[]>(log: AgentLog): Hooks<Given> {
  const all = new Set<(...given: Given) => void | Promise<void>>();
  return {
    add(hook) {
      all.add(hook);
      return () => void all.delete(hook);
    },
    async run(...given) {
      for (const hook of [...all]) {
        try {
          await hook(...given);
        } catch (error) {
          log.warn('[teammate-agent] a hook failed', { code: errCode(error) });
        }
      }
    },
  };
}

/** Only its message reaches a window: it ends in the code, and says nothing else of the computer. */
function failure(error: unknown): AgentError {
  if (error instanceof AgentError) return error;
  const { status } = Object(error) as { status?: unknown };
  return new AgentError(errorCode(error), typeof status === 'number' ? status : 500);
}

function errorCode(error: unknown): string {
  return error instanceof ServiceRefusal ? error.code : errCode(error);
}
