// The whole teammate in a page, with sample people, files and asks, and neither a service nor a computer's program behind it. The
// screens call it as they call every other host.

import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { withBootState } from '../hosts/boot-state.ts';
import { withBrowserPicker } from '../hosts/browser-folders.ts';
import type { TeammateHost } from '../hosts/teammate-host.ts';
import { installAgainAndTry } from './again/again-and-try.ts';
import { withSampleBox } from './box/sample-box.ts';
import { mockMine } from './mine/mock-mine.ts';
import { folders, persistFolders } from './moving/folders.ts';
import { mockAssistants } from './services/assistants.ts';
import { mockBlackoutHost } from './services/blackout.ts';
import { mockChainUi } from './services/chain.ts';
import { demoGlobals } from './services/demo-globals.ts';
import { mockListen } from './services/listen.ts';
import { mockReadyApi } from './services/ready.ts';
import { mockUpdates } from './services/updates.ts';
import { mockUseCounts } from './services/use-counts.ts';
import { askPeople } from './world/answers.ts';
import { HERE, ME, MY_NAME, sampleSpaces } from './world/cast.ts';
import { deciding } from './world/deciding.ts';
import { listedPeople, myDevices } from './world/listed-people.ts';
import { type MadeWorld, makeWorld } from './world/make-world.ts';
import { ownSettings } from './world/own-settings.ts';
import { previews } from './world/previews.ts';
import { readingAsks } from './world/reading-asks.ts';
import { type ReceiveGiven, receiveSample } from './world/receiving.ts';
import { sampleBytes } from './world/sample-bytes.ts';
import { type StagedCast, selfAsk } from './world/self-ask.ts';
import { demoQuery } from './world/settings.ts';
import { installWave2, type Wave2Records } from './world/wave2.ts';

/**
 * All are optional, and without any the page's address alone decides the scenario.
 */
export interface MockHostOptions {
  /** What chooses the scenario; otherwise the page's address. */
  query?: URLSearchParams;
  /** Knows the answers of the person's own computers. */
  cast?: StagedCast;
  /** People who stand in place of the sample ones. */
  roster?: readonly TeammatePerson[];
  /** In place of the page's own, which opens what has come. */
  takeWorker?: ReceiveGiven['takeWorker'];
}

/**
 * The world and the records lie on the host itself, so a check can move the scenario on and read
 * what came of it.
 */
export interface MockHost extends TeammateHost {
  world: MadeWorld;
  /** What the person has decided, for whoever checks. */
  records: Wave2Records;
}

export function createMockHost({
  query = demoQuery(),
  cast,
  roster,
  takeWorker,
}: MockHostOptions = {}): MockHost {
  // Made first, because nearly every part below takes this one world, and through it they share
  // the clock, the settings and the events.
  const world = makeWorld(query);
  // One set for two parts: readingAsks and ownSettings must get the same instance, or a block made
  // in one would not reach the other.
  const personBlocked = new Set<string>();
  // The `first` setting also decides whether the host can save to disk and start at login, and
  // whether its own files come with the sample box.
  const isComputer = world.settings.first;
  const again = installAgainAndTry(world, () => persistFolders(world));
  const chain = mockChainUi(demoGlobals(), myDevices(world));
  // Kept in a variable because it is used twice: spread into the host, and asked by the blackout
  // part which candidates are its own.
  const own = previews(world);
  // Made once, since the chosen folders, the sends and the named people live inside it. The host
  // and the browser's box below both use this one.
  const mine = mockMine(world);
  // The records are taken out so that only the decisions are spread into the host. They are put
  // back beside the world at the end.
  const { records, ...decisions } = installWave2(world);

  // The order of the spreads counts: where two parts have a method of the same name, the later one
  // wins.
  const host: TeammateHost = {
    mine: isComputer ? withSampleBox(mine, world) : mine,
    caps: {
      shareFolders: true,
      searchesHere: true,
      savesToDisk: isComputer,
      startAtLogin: isComputer,
      keepsLearning: true,
    },
    subscribe: world.subscribe,
    me: async () => ({ userId: ME, displayName: MY_NAME, avatarUrl: null }),
    workspaces: async () => sampleSpaces(world.param('manyTeams')),
    ensureDevice: async () => ({
      id: HERE,
      name: world.own.deviceName,
      platform: 'web',
      safetyCode: safetyCode(world.keys.publicKeyOf(HERE)),
    }),
    // A clone, so that a screen that changes its list leaves the world's people as they are.
    people: async (workspaceId) => structuredClone(listedPeople(world, workspaceId, roster)),
    myDevices: async () => myDevices(world),

    async ask(input) {
      await world.wait(150);
      // Asks to oneself are answered from the person's own side, with the cast if one is given.
      // Every other scope goes to the sample people.
      return input.scope === 'self' ? selfAsk(world, input, cast) : askPeople(world, input);
    },
    ...readingAsks(world, { personBlocked }),
    ...deciding(world),
    ...decisions,
    // A given takeWorker overrides the one in the options. When none is given the key is left out,
    // because an undefined value would overwrite theirs.
    receive: (ask, targetId, options) =>
      receiveSample(world, ask, targetId, { ...options, ...(takeWorker && { takeWorker }) }),
    ...own,
    ...folders(world),
    ...ownSettings(world, personBlocked),
    ...again,
    assistants: mockAssistants(world.param('mockAssistants')),
    useCounts: mockUseCounts(),
    listen: mockListen({ left: world.param('mockListenLeft'), decoder: world.param('mockDecoder') }),
    updates: mockUpdates(world.settings.updates),
    ready: mockReadyApi(),
    // Hands out the same chain on each call, so what was done in it stays.
    deviceChain: () => chain,
    ...mockBlackoutHost({
      owns: own.ownsCandidate,
      wait: world.wait,
      leaks: world.param('mockBlackoutLeak') === '1',
      // The bytes are fetched only when asked for, and only they are passed on.
      bytesOf: async (candidate) => (await sampleBytes(world, candidate)).bytes,
    }),
  };
  const isBrowser = world.settings.variant === 'web';
  // In the browser the picker gets this function, which puts the sample box around whatever host
  // it is given and still passes the person's own files along.
  const box = (nothing: MineHost) => withSampleBox(nothing, world, mine);
  const played = isBrowser ? withBrowserPicker(host, { box }) : host;
  // The wrappers go on from the inside out, and the world and records are added to the outermost,
  // which is the object that callers hold. Without a boot setting, withBootState gets an empty
  // text.
  return Object.assign(withBootState(played, world.settings.boot ?? ''), { world, records });
}
