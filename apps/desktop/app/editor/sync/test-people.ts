// For tests: people who write in one page, each in a window without a screen, and the service between them. A message arrives when the
// test says so.
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { type Random, randomFrom } from '../../../../../scripts/seeded-random.ts';
import { RoomText } from './room-text.ts';

/** Documents are numbered by chance, and whose words come first depends on it. */
let numbers: Random | null = null;
Object.defineProperty(Y.Doc.prototype, 'clientID', {
  set(given: number) {
    Object.defineProperty(this, 'clientID', { value: numbers?.(2 ** 32) ?? given, writable: true });
  },
});

/** Chance as it is in one story: the same seed tells the same story again. */
export function storyFrom(seed: number): Random {
  numbers = randomFrom(seed);
  return randomFrom(seed);
}

export class Person {
  readonly name: string;
  page: string;
  unstored = 0;
  isOnline = true;
  /** Messages on their way, in order. */
  readonly out: Uint8Array[] = [];
  readonly in: (Uint8Array | 'stored')[] = [];
  readonly text: RoomText;
  readonly #tell: (news: string) => void;

  constructor(
    name: string,
    page: string,
    tell: (news: string) => void = () => {},
    withIds?: (text: string) => string,
  ) {
    this.name = name;
    this.page = page;
    this.#tell = tell;
    this.text = new RoomText({
      send: (update) => {
        if (!this.isOnline) return;
        this.unstored++;
        this.out.push(update);
      },
      isSending: () => this.unstored > 0,
      changed: (text) => {
        tell(`${name} sees\n${text}`);
        this.page = text;
      },
      ...(withIds && { withIds }),
    });
  }

  write(page: string): void {
    this.#tell(`${this.name} writes\n${page}`);
    this.page = page;
    this.text.updateContent(page);
  }
}

/** They have the page open from now on. `withIds` is needed for one whose elements have none. */
export function meet(
  names: readonly string[],
  page: string,
  tell?: (news: string) => void,
  withIds?: (text: string) => string,
) {
  const doc = new Y.Doc();
  doc.clientID = 1;
  doc.getText(SHARED_TEXT).insert(0, page);
  const people = names.map((name) => new Person(name, page, tell, withIds));
  doc.on('update', (update: Uint8Array, from: unknown) => {
    for (const person of people) if (person !== from && person.isOnline) person.in.push(update);
  });
  for (const { text } of people) {
    text.open();
    text.seedContent(page);
    text.applyRoomState(Y.encodeStateAsUpdate(doc));
  }
  const deliver = (person: Person, outwards: boolean) => {
    if (outwards && person.out.length) {
      Y.applyUpdate(doc, person.out.shift()!, person);
      person.in.push('stored');
      return;
    }
    const message = person.in.shift();
    if (message === 'stored') person.unstored--;
    else if (message) person.text.applyUpdate([message]);
  };
  /** Until nothing is on its way any more. */
  const exchange = (isOutwards = () => true) => {
    while (people.some((person) => person.out.length || person.in.length)) {
      for (const person of people) deliver(person, isOutwards());
    }
  };
  /** The same in any order. False when they go on correcting each other. */
  const exchangeAtRandom = (random: Random) => {
    for (let messages = 0; messages < 2000; messages++) {
      if (people.every((person) => !person.out.length && !person.in.length)) return true;
      deliver(people[random(people.length)]!, random(2) === 1);
    }
    return false;
  };
  /** What is on its way then is lost. */
  const cutOff = (person: Person) => {
    tell?.(`${person.name} is cut off`);
    person.isOnline = false;
    person.out.length = person.in.length = person.unstored = 0;
    person.text.drop();
  };
  const comeBack = (person: Person) => {
    tell?.(`${person.name} comes back`);
    person.isOnline = true;
    person.text.applyRoomState(Y.encodeStateAsUpdate(doc));
  };
  const shared = () => doc.getText(SHARED_TEXT).toString();
  return { doc, people, deliver, exchange, exchangeAtRandom, cutOff, comeBack, shared };
}
