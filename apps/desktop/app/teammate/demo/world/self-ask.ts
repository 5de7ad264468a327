// The person asks their own computers: each answers after a while, with files that are called like what was asked for.
import { parseFieldAsk } from '#shared/asks/fields/parse-field-ask.ts';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { HERE, MAC, ME, PC } from './cast.ts';
import { myDevices } from './listed-people.ts';
import { fileOffer, type OfferList, sentAsk } from './make-asks.ts';
import { mockRefusal } from './refusals.ts';
import type { CandidateFields, World } from './world.ts';

/** A staged cast, which may know the files itself. */
export interface StagedCast {
  /**
   * Null means that the cast doesn't know the text, and files are made up from its title. An empty
   * array counts as known, and then no computer answers. A computer other than "mac" is taken for
   * the PC.
   */
  selfFiles(text: string): { computer: 'mac' | (string & {}); candidates: CandidateFields[] }[] | null;
}

/**
 * The first list comes after 1,100 ms, the second after 1,100 + 1,300 = 2,400 ms.
 */
const FIRST_MS = 1100;
const NEXT_MS = 1300;
const TOPIC_MAX = 48;
/**
 * OFFERED is among them so that a second computer can add its list to an ask that the first has
 * already answered.
 */
const OPEN = ['PENDING', 'SEARCHED', 'OFFERED'];
const DAY_HOURS = 24;

/** Fails as the service does when there is no computer, or this device isn't confirmed. */
export function selfAsk(
  world: World,
  { text, workspaceId }: { text: string; workspaceId: string },
  cast?: StagedCast,
): TeammateAsk {
  // Both refusals come before anything is filed, so a refused ask leaves no trace in either list.
  const { selfState, myComputersOn } = world.settings;
  if (selfState === 'none') throw mockRefusal('no computers', { status: 400, code: 'NoComputers' });
  if (selfState === 'unconfirmed')
    throw mockRefusal('not confirmed', { status: 403, code: 'DeviceNotConfirmed' });
  const words = text.trim();
  // One ask is filed twice, as sent and as received, because the person is on both sides. The
  // world keeps these two objects and answerLater changes them; the caller gets a copy. With one's
  // computers off, the ask is filed all the same and stays without an answer.
  const ask = sentAsk(world, words, [ME], { scope: 'self', workspaceId });
  world.st.sent.unshift(ask);
  const received = asMyComputersSeeIt(world, ask);
  world.st.received.unshift(received);
  if (myComputersOn) answerLater(world, text, { ask, received }, cast);
  return structuredClone(ask);
}

/**
 * Ask and target keep their ids on this side. By them cancel can take the ask out of both lists,
 * and one update fits either view. The first of the world's people is taken as the person who
 * asks.
 */
function asMyComputersSeeIt(world: World, ask: TeammateAsk): ReceivedAsk {
  const { id, workspaceId, text, reason, createdAt, expiresAt, targets } = ask;
  const { userId, displayName, avatarUrl } = world.st.people[0]!;
  const devices = myDevices(world).map((one) => ({ id: one.id, publicKey: one.publicKey, kind: one.kind }));
  return {
    id,
    workspaceId,
    text,
    reason,
    createdAt,
    expiresAt,
    scope: 'self',
    parsed: { query: text, kinds: [], years: [], wantsLatest: false, names: [], lang: 'en' },
    requesterDeviceId: HERE,
    requester: { userId, displayName, avatarUrl, devices },
    target: {
      id: targets[0]!.id,
      status: 'PENDING',
      searchedAt: null,
      offers: [],
      chosenAgentDeviceId: null,
      decidedAt: null,
      auto: false,
    },
  };
}

function answerLater(
  world: World,
  text: string,
  { ask, received }: { ask: TeammateAsk; received: ReceivedAsk },
  cast?: StagedCast,
): void {
  // Worked out once for all lists, though only the first carries it, so the value isn't offered
  // twice. Spreading null or false below adds nothing.
  const number = selfNumber(world, text);
  const isPicked = world.param('mockSelfPick') === '1';
  for (const [index, list] of selfFiles(world, text, cast).entries()) {
    world.after(FIRST_MS + NEXT_MS * index, () => {
      // Read when the timer fires, not when it is set: a decision made in between must count.
      const { target } = received;
      // It was decided in the meantime.
      if (!OPEN.includes(target.status)) return;
      const extra: Partial<OfferPlaintext> = {
        ...list.extra,
        ...(index === 0 && number),
        ...(isPicked && { decision: 'single' }),
      };
      // Held before fileOffer and put back after it, so a second list doesn't move the time at
      // which the first was found.
      const { searchedAt } = target;
      fileOffer(world, received, { ...list, extra }, world.now());
      target.status = 'OFFERED';
      target.searchedAt = searchedAt ?? target.searchedAt;
      // The sent side learns here that a computer has it.
      ask.targets[0]!.delivered = true;
      world.emit({ type: 'update', askId: ask.id, targetId: target.id, status: 'OFFERED' });
    });
  }
}

/** What each computer finds. */
export function selfFiles(world: World, text: string, cast?: StagedCast): OfferList[] {
  const now = world.now();
  // Staged files come before the page's parameters, which are then not looked at.
  const staged = cast?.selfFiles(text);
  if (staged) {
    return staged.map(({ computer, candidates }) => ({
      agent: computer === 'mac' ? MAC : PC,
      candidates: candidates.map((row) => world.candidate(row, now)),
    }));
  }
  const title = titleOf(text);
  const year = new Date(now).getFullYear();
  // Ages are given in hours and turned into days: 26 hours are about 1.08. A row may bring its own
  // "why", which replaces the one made from the title's words.
  const row = (fields: CandidateFields & { hours: number }) => {
    const { hours, ...rest } = fields;
    const why = [{ k: 'name', terms: title.split(' ') }];
    return world.candidate({ why, ...rest, days: hours / DAY_HOURS }, now);
  };
  // Any other word, or none, falls through to the usual files below.
  switch (world.param('mockSelfFind')) {
    // One list without files: the PC does answer, and has found nothing. An empty outer array
    // would mean that nobody answers.
    case 'none':
      return [{ agent: PC, candidates: [] }];
    case 'sensitive': {
      // Locked only if the page asks for it and the person's own unlocking is off.
      const isLocked = world.param('mockSelfNoUnlock') === '1' && !world.own.ownUnlock;
      const paper = row({
        ref: 's1',
        name: `${title}, W-2 wage and tax statement.pdf`,
        folder: `Documents/Taxes/${year}`,
        sizeBytes: 88_400,
        score: 0.93,
        sensitive: ['ssn'],
        hours: 40 * DAY_HOURS,
      });
      return [{ agent: PC, candidates: [paper], ...(isLocked && { extra: { noUnlock: true } }) }];
    }
  }
  const folder = 'Documents/Notes';
  const pc = [
    row({ ref: 's1', name: `${title}.docx`, folder, sizeBytes: 48_200, score: 0.94, hours: 26 }),
    row({ ref: 's2', name: `${title}, answers.pdf`, folder, sizeBytes: 132_000, score: 0.81, hours: 26 }),
    row({
      ref: 's3',
      name: `${title} ${year - 1}.docx`,
      folder: `${folder}/${year - 1}`,
      sizeBytes: 41_900,
      score: 0.62,
      hours: 370 * DAY_HOURS,
    }),
  ];
  const mac = row({ ref: 's4', name: `${title}.pptx`, folder, sizeBytes: 2_400_000, score: 0.86, hours: 3 });
  // The order here is the order of answering, as answerLater counts its delay by index. The Mac
  // joins only in the web variant.
  return [
    { agent: PC, candidates: pc },
    ...(world.settings.variant === 'web' ? [{ agent: MAC, candidates: [mac] }] : []),
  ];
}

/** "the gym schedule" is "Gym schedule". */
export function titleOf(text: string): string {
  // Takes one leading word off, and turns characters that file names can't hold into spaces before
  // trimming, so "plans: a/b?" becomes "plans  a b" with both spaces kept. The cut to 48 comes
  // last.
  const topic = text
    .replace(/^(?:the|an?|my) /i, '')
    .replace(/[\\/:*?"<>|]/g, ' ')
    .trim()
    .slice(0, TOPIC_MAX);
  // Nothing left, as after "the ", gives "Notes". Taking the string apart goes by whole
  // characters, so a first one made of two code units isn't split.
  const [first = '', ...rest] = topic || 'Notes';
  return first.toUpperCase() + rest.join('');
}

const NOTICE = 'Notice CP 575 A.pdf';
const LABEL = 'Employer Identification Number';
const SAMPLE_EIN = '12-3456789';

/** The value itself, for whoever asks for one. */
export function selfNumber(world: World, text: string): Pick<OfferPlaintext, 'fieldAsk' | 'answers'> | null {
  // Only the first field found in the text counts; for another one there is no value, and the
  // files come alone.
  if (parseFieldAsk(text)[0]?.field !== 'us.ein') return null;
  const context = `${LABEL}: ${SAMPLE_EIN}`;
  // Found by search so that the span follows a changed label. With this one the value starts at
  // 32, after 30 letters and spaces, a colon and a space, and ends at 42.
  const start = context.indexOf(SAMPLE_EIN);
  return {
    fieldAsk: { field: 'us.ein' },
    answers: [
      {
        aref: 'ar-self-ein',
        fieldId: 'us.ein',
        value: SAMPLE_EIN,
        ref: 's1',
        sourceName: NOTICE,
        docDate: new Date(world.t0 - 400 * 24 * 3600_000).toISOString().slice(0, 10),
        label: LABEL,
        agreeing: 2,
        context,
        span: [start, context.length],
      },
    ],
  };
}
