// What of the product is played: chosen by the address of the demo's page, and by nothing anywhere else.
import { isDemoHost } from '#shared/shell/local-hosts.ts';

/** The parameters that this table reads. Others belong to a single part of the demo, which asks `World.param`. */
export interface DemoSettings {
  /** `mockGift`: "stopped", "arriving", "set", "unverified", or any other word for one plain gift. */
  giftMode: string | null;
  /** `mockSelf`: "none", no computers of one's own, or "unconfirmed", this device isn't confirmed. */
  selfState: 'none' | 'unconfirmed' | 'ready';
  /** `mockComputers=off`: one's own computers are off. */
  myComputersOn: boolean;
  /** `mockVariant=web`: a browser without a computer's program. */
  variant: string | null;
  /** `mockAlone=1`: nobody else is in the team. */
  alone: boolean;
  /** `mockInvitee=1`: the main teammate has invited the person. */
  invitee: boolean;
  /** `mockAskable=none`: the main teammate has no folders that can be asked for. */
  askableNone: boolean;
  /** `mockNotice=unlisted`: the main teammate has left the list of people. */
  theirNotice: string | null;
  /** `mockBig=1`: every file is large. */
  bigFiles: boolean;
  /** `mockXfer`: a file moves both ways: "finishing", "landing", "stalled", or any other word for one that never ends. */
  xfer: string | null;
  /** `mockFresh=1`: nothing has been asked yet, and folders are read while one looks. */
  fresh: boolean;
  /** `mockEarly`: so many milliseconds ago the reading of files began. */
  early: number | null;
  /** `mockVisual=1`: searches know what pictures show. */
  visual: boolean;
  /** `mockPick`: how the picker of folders is answered: "cancel", "fail", or a folder's name. */
  pick: string | null;
  /** `mockLook`: another look is answered at once, when one's computer is on again ("off"), or never ("held"). */
  look: 'on' | 'off' | 'held';
  /** `mockModel=off`: searches know words, and no meanings. */
  modelReady: boolean;
  /** `mockUpdates`: how the updates of the program stand. */
  updates: string | null;
  /** `mockBoot`: why the screen doesn't start, such as "wiped". */
  boot: string | null;
  /** `mockFirst=1`: the first run on a computer, up to its box. */
  first: boolean;
}

export function demoSettings(query: URLSearchParams): DemoSettings {
  const text = (name: string) => query.get(name) || null;
  const isOn = (name: string) => query.get(name) === '1';
  const one = <Word extends string>(name: string, words: readonly Word[], usual: Word): Word =>
    words.find((word) => word === query.get(name)) ?? usual;
  const early = Number(query.get('mockEarly') || Number.NaN);
  return {
    giftMode: text('mockGift'),
    selfState: one('mockSelf', ['none', 'unconfirmed'], 'ready'),
    myComputersOn: query.get('mockComputers') !== 'off',
    variant: text('mockVariant'),
    alone: isOn('mockAlone'),
    invitee: isOn('mockInvitee'),
    askableNone: query.get('mockAskable') === 'none',
    theirNotice: text('mockNotice'),
    bigFiles: isOn('mockBig'),
    xfer: text('mockXfer'),
    fresh: isOn('mockFresh'),
    early: Number.isFinite(early) ? early : null,
    visual: isOn('mockVisual'),
    pick: text('mockPick'),
    look: one('mockLook', ['off', 'held'], 'on'),
    modelReady: query.get('mockModel') !== 'off',
    updates: text('mockUpdates'),
    boot: text('mockBoot'),
    first: isOn('mockFirst'),
  };
}

/** Whether the sample people have known each other for a while, or everything is still to begin. */
export function hasPast({ fresh, first, alone }: DemoSettings): boolean {
  return !fresh && !first && !alone;
}

/** Empty in every page but the demo's own and /__kit: nobody plays with the screens over a person's own files. */
export function demoQuery(): URLSearchParams {
  return new URLSearchParams(isDemoPage() ? location.search : '');
}

/** Only there, a window's globals choose what is played, too. */
export function isDemoPage(): boolean {
  if (typeof location === 'undefined') return false;
  return (
    isDemoHost(location.hostname) || (import.meta.env?.MODE === 'development' && location.pathname === '/__kit')
  );
}
