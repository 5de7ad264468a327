// The computers of the sample people, so that one person alone can play every part of the teammate: Ben's lets leases and
// invoices go by itself, keeps whatever is about keys, and leaves the rest to him, Chiara's answers after a moment, Dana's is switched off. Ben asks Ada for something once
// she shares a folder. They run the real program, over files of their own, until the person brings a computer themself.
import { existsSync } from 'node:fs';
import { cp, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { createAgentLogger } from '#shared/teammate/agent-log.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { NewEngineRule } from '#shared/teammate/standing/engine-records.ts';
import type { Agent } from '../../desktop/main/teammate-agent/agent.ts';
import { startComputer } from './computer.ts';

const FILES = fileURLToPath(new URL('sample', import.meta.url));
const WORKSPACE = 'ws-harbour';
const ADA = 'ada';
/** Their few files are read within seconds. */
const READING_MS = 30_000;

export interface SampleComputersOptions {
  origin: string;
  /** Holds a folder for each of them. */
  folder: string;
  /** So long Chiara thinks. */
  thinkingMs?: number;
  /** So often they look whom else there is. */
  lookMs?: number;
}

interface Sample {
  userId: string;
  displayName: string;
  /** A folder whose files go to the team without a question. */
  freeFolder?: string;
  /** What they have said once and for all. */
  rules?: NewEngineRule[];
  thinks?: true;
  asksAda?: true;
}

const NOTHING = { topics: [], families: [], folders: [], fileTypes: [], keywords: [], people: [] };

const BENS_RULES: NewEngineRule[] = [
  {
    ...NOTHING,
    effect: 'auto',
    words: 'My team can have invoices without asking',
    topics: ['invoices'],
    scope: { kind: 'team' },
    source: 'said',
  },
  {
    ...NOTHING,
    effect: 'hold',
    words: 'Always ask me before anything about keys goes out',
    keywords: ['keys'],
    scope: { kind: 'anyone' },
    source: 'said',
  },
];

const SAMPLES: readonly Sample[] = [
  { userId: 'ben', displayName: 'Ben Okafor', freeFolder: 'Leases', rules: BENS_RULES, asksAda: true },
  { userId: 'chiara', displayName: 'Chiara Rossi', thinks: true },
];

/** Answers the function that switches them off. */
export async function startSampleComputers(options: SampleComputersOptions): Promise<() => Promise<void>> {
  const started = await Promise.all(SAMPLES.map((sample) => startSample(sample, options)));
  await addSwitchedOff(options.origin);
  return async () => {
    await Promise.all(started.map((switchOff) => switchOff?.()));
  };
}

/** Null when the person has a computer of their own by now, or can't sign in. */
async function startSample(
  { userId, displayName, freeFolder, rules, thinks, asksAda }: Sample,
  { origin, folder, thinkingMs = 5000, lookMs = 5000 }: SampleComputersOptions,
): Promise<(() => Promise<void>) | null> {
  const place = join(folder, userId);
  const givenWay = join(place, 'has-given-way');
  if (existsSync(givenWay) || !(await signIn(origin, userId))) return null;
  const home = join(place, 'home');
  if (!existsSync(home)) await cp(join(FILES, userId), home, { recursive: true });
  const name = `${displayName.split(' ')[0]}'s computer`;
  const log = createAgentLogger({ level: 'warn', tag: `[${name}]` });
  const person = { userId, displayName };
  const agent = await startComputer({ origin, person, name, home, folder: place, log });
  const { core } = agent;
  // The person's own computer is to begin the log of their devices.
  if (core.devices.chain) core.devices.chain.beginFirst = async () => {};

  for (const shared of await readdir(home)) {
    const path = join(home, shared);
    const isKnown = core.folders.list().some((rule) => rule.path === path);
    if (isKnown || path === core.desk.downloads) continue;
    await core.folders.add(path);
    if (shared === freeFolder) await core.folders.update(path, { autoTeams: [WORKSPACE] });
  }
  if (rules && core.rules.book.list().length === 0)
    await agent.call('w3:rules:add', { rules, words: '', source: 'said' });
  // What isn't read yet goes to nobody by itself.
  const isReading = () => core.folders.list().some(({ indexing, total }) => indexing || !total);
  for (let left = READING_MS; left > 0 && isReading(); left -= 100) await wait(100);
  // Whoever asks is known here: nobody would be there to say so.
  core.beforeOffer.add(async (_, { requester }) => {
    await core.devices.seen(requester.userId, requester.devices);
    for (const { id } of requester.devices) await agent.call('agent:acknowledgeDevice', [requester.userId, id]);
  });
  if (thinks) core.beforeOffer.add((offer, { target }) => void answer(agent, offer, target.id, thinkingMs));

  const asked = await core.store('sample', { hasAsked: !asksAda });
  async function look(): Promise<void> {
    const others = (await core.devices.mine()).filter(({ id }) => id !== core.device.id);
    if (others.some(({ kind }) => kind === 'agent')) {
      await writeFile(givenWay, '');
      return agent.call('agent:signOutDevice', []) as Promise<void>;
    }
    // Browsers in which somebody plays this person may decide for the computer.
    for (const { id, confirmedBy } of others)
      if (!confirmedBy.includes(core.device.id)) await agent.call('agent:confirmOwnDevice', [id]);
    if (asked.value.hasAsked || !(await askAda(agent))) return;
    asked.value.hasAsked = true;
    await asked.keep();
  }
  const looking = (async () => {
    while (!core.ended.aborted) {
      // The service may be busy, or about to end.
      await look().catch(() => {});
      await wait(lookMs, undefined, { signal: core.ended, ref: false }).catch(() => {});
    }
  })();
  return async () => {
    await agent.end();
    await looking;
  };
}

/** The first file that was found; a value, where one was asked for. */
async function answer(agent: Agent, offer: OfferPlaintext, targetId: string, afterMs: number): Promise<void> {
  await wait(afterMs, undefined, { signal: agent.core.ended, ref: false }).catch(() => {});
  const [value] = offer.answers ?? [];
  const [file] = offer.candidates;
  const chosen = value ? ['send', value.ref, { aref: value.aref }] : file ? ['send', file.ref] : ['not-here'];
  // Whoever plays her may have been faster.
  await agent.call('agent:decide', [targetId, ...chosen]).catch(() => {});
}

async function askAda({ call, core }: Agent): Promise<boolean> {
  const people = (await call('w3:people:list', WORKSPACE)) as TeammatePerson[];
  const [folder] = people.find(({ userId }) => userId === ADA)?.askableFolders ?? [];
  if (!folder) return false;
  const text = `Can you send me the latest file from ${folder}?`;
  const body = {
    workspaceId: WORKSPACE,
    scope: 'person',
    toUserId: ADA,
    text,
    deviceId: core.device.id,
  } as const;
  const { ask } = await core.service!.ask('POST /teammate/asks', {}, { body });
  await call('agent:noteAsk', [ask.id, [ADA]]);
  return true;
}

/** Answers the cookie; an empty text for whose account is suspended. */
async function signIn(origin: string, userId: string): Promise<string> {
  const signedIn = await fetch(`${origin}/sign-in/${userId}`, { redirect: 'manual' });
  return signedIn.headers.getSetCookie().join().split(';')[0]!;
}

/** Dana has a computer that nobody ever switches on. */
async function addSwitchedOff(origin: string): Promise<void> {
  const cookie = await signIn(origin, 'dana');
  if (!cookie) return;
  const address = `${origin}/api/v1/teammate/devices`;
  const { devices } = (await (await fetch(address, { headers: { cookie } })).json()) as { devices: unknown[] };
  if (devices.length) return;
  const body = {
    name: "Dana's computer",
    kind: 'agent',
    platform: 'darwin',
    publicKey: newBoxKeys().publicKey,
  };
  await fetch(address, {
    method: 'POST',
    headers: { cookie, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
}
