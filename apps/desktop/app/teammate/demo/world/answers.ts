// The sample people answer: each one's computer looks in its share of the library, and what it finds comes sealed. What doesn't
// go by itself waits for its owner's press, as everywhere.
import { fieldDef } from '#shared/asks/fields/field-table.ts';
import { parseFieldAsk } from '#shared/asks/fields/parse-field-ask.ts';
import type { TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { AnswerItem } from '#shared/teammate/records/offers.ts';
import { judgeBy } from '#shared/teammate/standing/verdict.ts';
import type { AskInput } from '../../hosts/teammate-host.ts';
import { ME, sampleConnections, WS } from './cast.ts';
import { deliverAnswer, land, macOf, sealFile } from './deliver.ts';
import { findInLibrary } from './find-in-library.ts';
import { listedPeople } from './listed-people.ts';
import { sentAsk } from './make-asks.ts';
import { mockRefusal } from './refusals.ts';
import type { LibraryFile, World } from './world.ts';

/**
 * These times count from the moment of asking. Timers set once the ask has reached a computer
 * therefore subtract `REACHED_MS`: a value due at 3000 is set for 2500 ms after the 500 already
 * gone.
 */
const REACHED_MS = 500;
const ARRIVING_MS = 1500;
const HERE_MS = 3000;
const NOTHING_MS = 6000;
/** Its owner looks at it first. */
const PRESS_MS = 4000;

/**
 * Puts the new ask at the head of the sent ones and starts a separate course of timers for each
 * person asked. The answer comes back before any of them has replied.
 */
export function askPeople(
  world: World,
  { scope, toUserId, toUserIds, text, reason, workspaceId }: AskInput,
): TeammateAsk {
  const others = listedPeople(world, workspaceId).filter(({ isMe }) => !isMe);
  // Null stands for everybody listed except the person. An empty list is different: it means that
  // nobody was chosen, and is refused below.
  const wanted = scope === 'person' ? [toUserId ?? ''] : scope === 'people' ? (toUserIds ?? []) : null;
  const asked = wanted ?? others.map(({ userId }) => userId);
  if (asked.length === 0) throw mockRefusal('nobody to ask', { status: 400, code: 'NoTeammates' });
  // A match means that the ask goes to somebody outside the team, so it carries the connection,
  // and its target takes the name from there.
  const client = sampleConnections(world.keys, world.t0).find(({ person }) => person?.userId === toUserId);
  const ask = sentAsk(world, text.trim(), asked, {
    scope,
    workspaceId,
    reason: reason?.trim() || null,
    ...(client && {
      via: 'connection',
      connection: { id: client.id, firmName: client.firm.name, role: client.role },
    }),
  });
  for (const target of ask.targets) {
    if (target.ownerId === client?.person?.userId) target.ownerName = client.person.displayName;
  }
  world.st.sent.unshift(ask);
  for (const target of ask.targets) answer(world, ask, target, isOnline(world, target.ownerId));
  // The timers go on changing the world's own record, so the caller gets a copy as of now.
  return structuredClone(ask);
}

function isOnline(world: World, userId: string): boolean {
  // Whoever isn't among the people of the world counts as online.
  return world.st.people.find((one) => one.userId === userId)?.online ?? true;
}

/** Whoever's computer is off has the ask once it is on again. */
function answer(world: World, ask: TeammateAsk, target: TeammateTarget, isOn: boolean): void {
  if (!isOn) return;
  // Asked again after every wait, because the ask or this target may have been settled in the
  // meantime; a late timer must not overwrite that.
  const isWaiting = (): boolean => ask.status === 'OPEN' && target.status === 'waiting';
  const tell = (status: string): void =>
    world.emit({ type: 'update', askId: ask.id, targetId: target.id, status });
  world.after(REACHED_MS, async () => {
    if (!isWaiting()) return;
    target.delivered = true;
    tell('waiting');
    // The library is loaded only when an ask reaches somebody.
    const { sampleLibrary } = await import('../library/sample-library.ts');
    const files = sampleLibrary(world.t0).filter(({ owner }) => owner === target.ownerId);
    // A value goes before a file: only when none can be given are the files searched.
    const value = valueIn(world, ask.text, files);
    if (value) {
      return world.after(HERE_MS - REACHED_MS, () => {
        if (!isWaiting()) return;
        deliverAnswer(world, ask, target, value);
        tell('sent');
      });
    }
    const [best] = findInLibrary(ask.text, files, world.now());
    if (!best) {
      return world.after(NOTHING_MS - REACHED_MS, () => {
        if (!isWaiting()) return;
        Object.assign(target, { status: 'declined', decidedAt: new Date(world.now()).toISOString() });
        // The ask as a whole is declined only when every target is. With three people asked, two
        // refusals leave it open for the third.
        if (ask.targets.every(({ status }) => status === 'declined')) ask.status = 'DECLINED';
        tell('declined');
      });
    }
    // A file that goes by itself sets out 1500 ms after the asking; one that needs a press does so
    // after 5500, being 500 plus 4000 + 1500 - 500.
    const pressMs = goesByItself(ask, best.file, best.score) ? 0 : PRESS_MS;
    world.after(pressMs + ARRIVING_MS - REACHED_MS, () => isWaiting() && void send(best.file));
  });

  async function send(file: LibraryFile): Promise<void> {
    const { libraryBlob } = await import('../library/library-file-body.ts');
    const { file: body, name, type } = await libraryBlob(file, world.t0);
    const bytes = new Uint8Array(await body.arrayBuffer());
    // Loading and reading the file took time too, so the target is checked once more before
    // anything is sealed.
    if (!isWaiting()) return;
    const delivery = sealFile(world, ask, target, { name, type, bytes });
    const from = world.now();
    const until = from + HERE_MS - ARRIVING_MS;
    // The file counts as on its way for 1500 ms, and its entry holds the start and end of that
    // span.
    world.onTheWay.set(delivery.id, { delivery, from, until });
    target.status = 'arriving';
    target.transfer = {
      deliveryId: delivery.id,
      bytesDone: 0,
      bytesTotal: delivery.sizeBytes,
      partsDone: 0,
      parts: 1,
      paused: false,
      lastPartAt: null,
      permissions: { pause: false, resume: false, cancel: false },
    };
    tell('arriving');
    world.after(until - from, () => {
      // Taken off first, so the entry goes even when the ask was closed on the way. `isWaiting`
      // wouldn't do for the check that follows, since the target's status is "arriving" by now.
      world.onTheWay.delete(delivery.id);
      if (ask.status !== 'OPEN' || target.status !== 'arriving') return;
      land(world, ask, target, delivery);
      tell('sent');
    });
  }
}

/** Everybody has shared their documents with the team, and lets those go that hold nothing private. */
function goesByItself(
  ask: TeammateAsk,
  { folder, name, sensitive, owner }: LibraryFile,
  score: number,
): boolean {
  // Made up for each owner, with paths built the same way as the file's below, so that the
  // ordinary judge can decide. Any verdict but "send" leaves the file to its owner's press.
  const shared: FolderRule = {
    path: `/Users/${owner}/Documents`,
    name: 'Documents',
    audience: 'team',
    mode: 'ask',
    workspaceIds: [WS],
    autoTeams: [WS],
    indexed: 0,
    total: 0,
    indexing: false,
    lastIndexedAt: null,
    error: null,
  };
  const judge = judgeBy({ deviceId: macOf(owner), folders: [shared], rules: [] });
  const file = { path: `/Users/${owner}/${folder}/${name}`, kind: 'doc', name, confidence: score };
  const { does } = judge(
    { ...file, isPrivate: Boolean(sensitive?.length), cameFromOthers: false },
    { requesterId: ME, workspaceId: ask.workspaceId, autoSendAllowed: true, scope: ask.scope },
  );
  return does === 'send';
}

/** The value itself, where one was asked for and a file says it. */
function valueIn(world: World, text: string, files: readonly LibraryFile[]): AnswerItem | null {
  // Only the first field found in the text counts. If it can't be answered by a value, null sends
  // the caller on to the files.
  const field = parseFieldAsk(text)[0]?.field;
  if (!field || !fieldDef(field)?.answerable) return null;
  const holding = files.filter(({ facts }) => facts[field] !== undefined);
  const [best] = findInLibrary(text, holding, world.now());
  // The search runs among files that hold the field. If the words match none of them, a single
  // holder is still taken; with two or more it would be a guess, so there is no value.
  const file = best?.file ?? (holding.length === 1 ? holding[0] : undefined);
  if (!file) return null;
  // The file's age in days is taken off the demo's start, and the first ten characters keep just
  // the UTC day.
  const docDate = new Date(world.t0 - file.days * 24 * 3600_000).toISOString().slice(0, 10);
  return {
    fieldId: field,
    value: file.facts[field]!,
    edited: false,
    validated: true,
    source: { name: file.name, docDate },
    agreeing: 1,
  };
}
