// What the staff have switched on or off for everybody at once.
import { join } from 'node:path';
import { FLAG_NAMES, type FlagName, type FlagStates } from '#shared/service/admin/switches.ts';
import { feedOf } from '../../feed/kept-feed.ts';
import type { World } from '../../serving/area.ts';
import { oneForEach } from '../../serving/one-for-each.ts';
import { readKept, writeKept } from '../../workspaces/kept-record.ts';

/** All others are on until somebody turns them off. */
const OFF_AT_FIRST: readonly FlagName[] = ['gen-wait-game-experiment'];

class Flags {
  readonly #path: string;
  readonly #feed: ReturnType<typeof feedOf>;
  /**
   * Only what staff have chosen; a name that is missing here has its first state.
   */
  #kept: Partial<Record<FlagName, boolean>>;

  constructor(world: World) {
    this.#path = join(world.options.folder, 'admin', 'platform-flags.json');
    this.#feed = feedOf(world);
    this.#kept = readKept(this.#path) ?? {};
  }

  isOn(name: FlagName): boolean {
    // The feed keeps its own.
    if (name === 'site-gallery') return !this.#feed.isOff;
    // A kept false counts, as ?? passes over only null and undefined.
    return this.#kept[name] ?? !OFF_AT_FIRST.includes(name);
  }

  turn(name: FlagName, isOn: boolean): void {
    if (name === 'site-gallery') {
      // The feed keeps whether it is off, so the value is turned round; turn() never writes this
      // name to the file here.
      this.#feed.setOff(!isOn);
      return;
    }
    // Written first, taken over after: if writing throws, isOn goes on answering what was kept
    // before.
    const kept = { ...this.#kept, [name]: isOn };
    writeKept(this.#path, kept);
    this.#kept = kept;
  }

  get states(): FlagStates {
    // By way of isOn, so the feed's switch and the first states are in it.
    return Object.fromEntries(FLAG_NAMES.map((name) => [name, { enabled: this.isOn(name) }])) as FlagStates;
  }
}

export const flagsOf = oneForEach((world: World) => new Flags(world));
