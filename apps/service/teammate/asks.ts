// Who asks whom, and what came of it. An ask is answered once: the first decision holds, whichever device it comes from.

import { b64ToBytes } from '#shared/crypto/base64.ts';
import { type DeviceSeals, isPublicKey, type SealedEnvelope } from '#shared/crypto/envelope.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { isId, isIsoTime, isRev } from '#shared/teammate/patterns.ts';
import { type AskScope, isUndecided, SEND_FAILURES, type SendFailure } from '#shared/teammate/records/asks.ts';
import type { AskRoutes } from '#shared/teammate/routes.ts';
import type { Person } from '../accounts/people.ts';
import { type PersonsCall, type Route, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { connectionTo } from './clients.ts';
import { decideAgain, endTarget } from './ended-asks.ts';
import type { TeammateWorld } from './teammate-area.ts';
import {
  type KeptAsk,
  type KeptConnection,
  type KeptDevice,
  type KeptTarget,
  newId,
} from './teammate-store.ts';
import { tellPeople } from './tell-people.ts';
import { askViews, isClosed, settle } from './views.ts';

/**
 * Carries an ask from its making to its end. Asking stores one ask with a target for each person
 * asked, and their devices then offer files, decide, report a failure or set a time through routes
 * behind `ofTarget`, which checks the person and the device. `living` ends overdue asks before
 * they are looked at. Offers, decisions and schedules go through `changed`, which keeps them and
 * tells both sides. Sealed values are checked for their form and size, and handed on without being
 * opened.
 */
const LIFE_MS = 7 * 24 * 3600_000;
const PAGE_MAX = 100;
/** Of one person. All that were ever asked are kept together, and everybody who asks waits until they are written. */
const EACH_HOUR = 200;
const HOUR_MS = 3600_000;
/** Of one person. Their requests come within moments, or never. */
const MOST_WITHDRAWN = 100;
const DONE = { success: true } as const;

export function askRoutes(world: TeammateWorld): RoutesFor<AskRoutes> {
  const { store, workspaces, people, tellTeammate } = world;
  const told = tellPeople(world);
  const { asks } = store;
  const { sentView, receivedView } = askViews(world);
  /** Presses that were taken back before they came: the person's id and the request's. */
  const withdrawn = store.list<string[]>('withdrawn', []);

  /** Asks end by themselves. */
  function living(): KeptAsk[] {
    const now = new Date().toISOString();
    for (const ask of asks.value) {
      // Both are ISO times, which compare as text. Nothing is written here: after a restart the
      // same `expiresAt` leads to the same end. Targets that are closed already keep their own
      // outcome.
      if (ask.status !== 'OPEN' || ask.expiresAt > now) continue;
      for (const target of ask.targets) if (!isClosed(target)) target.status = 'EXPIRED';
      ask.status = 'EXPIRED';
    }
    return asks.value;
  }

  // Nobody is to look for the one that still waits among those that are answered.
  world.notices.overWhen('teammate_ask', (person, id) => {
    const target = living()
      .find((ask) => ask.id === id)
      ?.targets.find(({ ownerId }) => ownerId === person);
    // The notice is also over when the ask is gone or the person isn't among those asked.
    return !target || !isUndecided(target);
  });

  function isTooOften({ id }: Person): boolean {
    const since = new Date(Date.now() - HOUR_MS).toISOString();
    // Gifts don't count towards the limit. With 200 other asks in the last hour, the next one is
    // refused.
    const lately = asks.value.filter((one) => one.from === id && one.createdAt > since && !one.gift);
    return lately.length >= EACH_HOUR;
  }

  /** Whoever blocks somebody has nothing to decide about what they asked before. */
  function isHeardBy(userId: string, { from, targets }: KeptAsk): boolean {
    const own = targets.find(({ ownerId }) => ownerId === userId);
    // What is closed stays in the list after a block; what is still open disappears from it.
    return own !== undefined && (isClosed(own) || !store.hasBlocked(userId, from));
  }

  /** Kept, and told to both sides. `data` goes to the asked person alone. */
  function changed(
    ask: KeptAsk,
    target: KeptTarget,
    toAsker: string,
    data: Record<string, unknown> = {},
  ): void {
    // This comes before keeping, so that what `settle` does to the ask is written together with
    // the target.
    settle(ask);
    asks.keep();
    const about = { askId: ask.id, targetId: target.id, workspaceId: ask.workspaceId };
    // The asked person hears the real status, the asker only the word in `toAsker`. After an offer
    // that is OFFERED with the sealed offer on one side, and a bare 'waiting' on the other.
    // Whoever asks themselves is told once.
    if (!ask.gift) tellTeammate(target.ownerId, 'update', { ...about, status: target.status, ...data });
    if (ask.from !== target.ownerId) tellTeammate(ask.from, 'update', { ...about, status: toAsker });
  }

  /** Something was sealed for the person's computers. */
  function word(ask: KeptAsk, target: KeptTarget): void {
    // The event carries ids alone, not what was sealed.
    tellTeammate(target.ownerId, 'choice', { askId: ask.id, targetId: target.id });
  }

  /** A target of the caller's, and the device of theirs that asks. */
  const ofTarget = <Answer>(
    answer: (
      asked: { ask: KeptAsk; target: KeptTarget; device: KeptDevice; body: Record<string, unknown> },
      call: PersonsCall,
    ) => Answer,
  ): Route<Promise<Awaited<Answer> | Response> | Response> =>
    signedIn(async (call): Promise<Awaited<Answer> | Response> => {
      // Overdue targets have to be closed first, as the routes behind this judge by the target's
      // status.
      living();
      const found = store.target(call.param('target'));
      // Somebody else's target is answered like one that doesn't exist.
      if (found?.target.ownerId !== call.person.id) return refusal(404, 'No such ask');
      const body = await call.json();
      const device = store.deviceOf(call.person.id, body.deviceId);
      if (!device) return refusal(403, 'Not a device of yours', 'DeviceUnknown');
      // The body has been read by now, so a route that awaits nothing itself checks and changes
      // its target in one go, with no other call in between.
      return await answer({ ...found, device, body }, call);
    });

  /** Who is asked; a refusal where that is nobody. */
  function asked(
    { person }: PersonsCall,
    workspace: Workspace,
    scope: AskScope,
    device: KeptDevice | undefined,
    { toUserId, toUserIds }: Record<string, unknown>,
    connection: KeptConnection | undefined,
  ): string[] | Response {
    if (scope === 'self') {
      // A device that isn't a computer has to be confirmed, or in the chain, before it may ask the
      // person's own computers.
      const isKnown =
        !device ||
        device.kind === 'agent' ||
        device.confirmedBy.length ||
        store.inChain?.(person.id, device.id);
      if (!isKnown) return refusal(403, 'Confirm this device at your computer first', 'DeviceNotConfirmed');
      const computers = store.devicesOf(person.id).filter(({ kind }) => kind === 'agent');
      return computers.length ? [person.id] : refusal(400, 'You have no computer here', 'NoComputers');
    }
    const outside = connection?.client ? [connection.client] : [];
    // Those who can be asked at all: members of the workspace and the connected client, without
    // the asker and without ids that have no account.
    const others = [...Object.keys(workspace.roles), ...outside].filter(
      (id) => id !== person.id && people.find('id', id),
    );
    const wanted =
      scope === 'person' ? [toUserId] : scope === 'people' && Array.isArray(toUserIds) ? toUserIds : others;
    const found = others.filter((id) => wanted.includes(id));
    // Naming somebody twice does no harm: ['ben', 'ben'] finds one of one. With an unknown id
    // beside Ben it finds one of two, and the whole ask is refused rather than sent to some.
    const isWhole = scope === 'team' || found.length === new Set(wanted).size;
    if (!found.length || !isWhole) return refusal(404, 'Nobody here to ask', 'NotAMember');
    // Those who have blocked the asker are left out without a word. Only when nobody remains is
    // the ask refused.
    const open = found.filter((id) => !store.hasBlocked(id, person.id));
    return open.length ? open : refusal(403, 'They can’t be asked', 'NotReachable');
  }

  return {
    'GET /teammate/asks': signedIn(({ person, query }) => {
      const isReceived = query.get('box') === 'received';
      // Gifts are listed only among the sent ones, and only when they are asked for.
      const withGifts = !isReceived && query.get('with')?.split(',').includes('gift');
      const workspaceId = query.get('workspaceId');
      const deviceId = store.deviceOf(person.id, query.get('deviceId'))?.id ?? null;
      // A missing limit, zero or no number gives 100, as does 500; -5 gives 1.
      const limit = Math.min(Math.max(Number(query.get('limit')) || PAGE_MAX, 1), PAGE_MAX);
      // The filters make new lists, so reversing to put the newest first leaves the stored order
      // alone.
      const all = living()
        // A client belongs to no workspace of the firm that asks.
        .filter(
          (ask) =>
            !workspaceId || ask.workspaceId === workspaceId || ((isReceived || ask.gift) && ask.connectionId),
        )
        .filter(({ gift }) => !gift || withGifts)
        .filter((ask) => (isReceived ? isHeardBy(person.id, ask) : ask.from === person.id))
        .reverse();
      // The page begins behind the named ask: found at index 99, it gives 100. An unknown id gives
      // -1 + 1 = 0, and so the first page again.
      const first = query.get('before') ? all.findIndex(({ id }) => id === query.get('before')) + 1 : 0;
      const page = all.slice(first, first + limit);
      const isLast = first + limit >= all.length;
      return {
        asks: page.map((ask) =>
          isReceived
            ? receivedView(ask, ask.targets.find(({ ownerId }) => ownerId === person.id)!, deviceId)
            : sentView(ask),
        ),
        ...(!isLast && { nextCursor: page.at(-1)!.id }),
      };
    }),

    'GET /teammate/asks/:ask': signedIn(({ person, query, param }) => {
      const ask = living().find(({ id }) => id === param('ask'));
      if (query.get('box') !== 'received') {
        return ask?.from === person.id ? { ask: sentView(ask) } : refusal(404, 'No such ask');
      }
      const target = ask?.targets.find(({ ownerId }) => ownerId === person.id);
      if (!ask || !target) return refusal(404, 'No such ask');
      const device = store.deviceOf(person.id, query.get('deviceId'));
      // Only a computer that fetches the ask counts as delivery, and only the first time, so the
      // asker is told once for each target.
      if (device?.kind === 'agent' && !target.delivered) {
        target.delivered = true;
        asks.keep();
        tellTeammate(ask.from, 'update', { askId: ask.id, targetId: target.id, status: 'waiting' });
      }
      return { ask: receivedView(ask, target, device?.id ?? null) };
    }),

    'POST /teammate/asks': signedIn(async (call) => {
      const { person, json } = call;
      const body = await json();
      const { workspaceId, scope, text, reason, deviceId, clientRequestId } = body;
      const workspace = workspaces.find(({ id }) => id === workspaceId);
      if (!workspace?.roles[person.id]) return refusal(404, 'No such workspace');
      // Trimmed before the cut, so that words of nothing but spaces count as none.
      const words = typeof text === 'string' ? text.trim().slice(0, TEAMMATE_LIMITS.textMax) : '';
      if (!words || !isScope(scope)) return refusal(400, 'An ask has words, and somebody who is asked');
      const device = store.deviceOf(person.id, deviceId);
      if (deviceId !== undefined && !device) return refusal(403, 'Not a device of yours', 'DeviceUnknown');
      const request = isId(clientRequestId) ? clientRequestId : null;
      // A repeated request gets its first ask back, even one that has ended, and before the hourly
      // limit can refuse it. Nothing is awaited from here until the ask is stored, so two calls
      // with the same request id can't both miss each other.
      const earlier =
        request && living().find((ask) => ask.from === person.id && ask.clientRequestId === request);
      if (earlier) return { ask: sentView(earlier) };
      // The cancelling call may overtake the ask. It then finds nothing to cancel and leaves this
      // note, which stops the ask when it arrives.
      if (request && withdrawn.value.includes(`${person.id} ${request}`)) {
        return refusal(409, 'This ask was taken back', 'AskWithdrawn');
      }
      if (isTooOften(person)) return refusal(429, 'Try again in an hour', 'RateLimited');
      const connection = scope === 'person' ? connectionTo(store, workspace, person, body.toUserId) : undefined;
      const owners = asked(call, workspace, scope, device, body, connection);
      if (owners instanceof Response) return owners;
      const now = Date.now();
      const ask: KeptAsk = {
        id: newId(),
        workspaceId: workspace.id,
        scope,
        ...(connection && { connectionId: connection.id }),
        text: words,
        reason: (typeof reason === 'string' && reason.trim().slice(0, TEAMMATE_LIMITS.reasonMax)) || null,
        from: person.id,
        deviceId: device?.id ?? null,
        clientRequestId: request,
        status: 'OPEN',
        createdAt: new Date(now).toISOString(),
        expiresAt: new Date(now + LIFE_MS).toISOString(),
        targets: owners.map((ownerId) => ({
          id: newId(),
          ownerId,
          status: 'PENDING',
          delivered: false,
          searchedAt: null,
          decidedAt: null,
          chosenAgentDeviceId: null,
          offers: [],
          deliveries: [],
        })),
      };
      asks.value.push(ask);
      asks.keep();
      const about = { askId: ask.id, workspaceId: ask.workspaceId };
      // In an ask to oneself the own computers get the event, but `told.asked` is skipped, as
      // nobody needs word of their own ask.
      for (const { id: targetId, ownerId } of ask.targets) {
        tellTeammate(ownerId, 'ask', { ...about, targetId, text: words });
        if (ownerId === person.id) continue;
        told.asked(ownerId, ask, workspace);
      }
      // The person's other devices show it, too.
      tellTeammate(person.id, 'update', { ...about, status: 'waiting' });
      return { ask: sentView(ask) };
    }),

    'POST /teammate/asks/:ask/cancel': signedIn(({ person, param }) => {
      const ask = living().find(({ id, from }) => id === param('ask') && from === person.id);
      if (!ask) return refusal(404, 'No such ask');
      cancel(ask);
      return DONE;
    }),

    'POST /teammate/asks/cancel': signedIn(async ({ person, json }) => {
      const { clientRequestId } = await json();
      if (!isId(clientRequestId)) return refusal(400, 'Which ask?');
      const ask = living().find((one) => one.from === person.id && one.clientRequestId === clientRequestId);
      if (ask) cancel(ask);
      else {
        // The ask hasn't come yet, so the request is remembered for when it does. The caller gets
        // null as its id.
        withdrawn.value.push(`${person.id} ${clientRequestId}`);
        const own = withdrawn.value.filter((one) => one.startsWith(`${person.id} `));
        // Each call adds one entry, so taking out the person's oldest is enough to hold the limit.
        // The space behind the id keeps one person's entries apart from those of an id that merely
        // begins the same.
        if (own.length > MOST_WITHDRAWN) withdrawn.value.splice(withdrawn.value.indexOf(own[0]!), 1);
        withdrawn.keep();
      }
      return { askId: ask?.id ?? null };
    }),

    'POST /teammate/targets/:target/offer': ofTarget(({ ask, target, device, body }) => {
      const { sealed, rev, searchedAt } = body;
      if (device.kind !== 'agent') return refusal(403, 'Only a computer offers files');
      if (!isRev(rev) || !isIsoTime(searchedAt)) return refusal(400, 'An offer has a number and a time');
      if (isClosed(target)) return refusal(409, 'This ask is over', 'AskClosed');
      const offer = { agentDeviceId: device.id, agentName: device.name, offer: sealsIn(sealed), searchedAt };
      store.putOffer(target.id, offer);
      // Each computer has one offer at a time, and a new one takes the place of its last. The
      // target holds just its number; the sealed offer itself went to `putOffer`.
      target.offers = [
        ...target.offers.filter(({ agentDeviceId }) => agentDeviceId !== device.id),
        { agentDeviceId: device.id, rev },
      ];
      target.searchedAt = searchedAt;
      // The first offer sets this time, and later ones leave it.
      target.offeredAt ??= new Date().toISOString();
      // A late offer doesn't take back a decision: an APPROVED target stays so.
      if (target.status === 'PENDING' || target.status === 'SEARCHED') target.status = 'OFFERED';
      changed(ask, target, 'waiting', { sealed: offer, rev });
      return DONE;
    }),

    'POST /teammate/targets/:target/decide': ofTarget(({ ask, target, device, body }) => {
      const { decision, agentDeviceId, choice, auto } = body;
      // Of two devices that decide at the same moment, the second finds the target decided and
      // gets this refusal.
      if (!isUndecided(target)) return refusal(409, 'This ask was answered before', 'AlreadyDecided');
      const at = new Date().toISOString();
      // Both answers end as DECLINED, and the asker hears the same 'declined' for either. They
      // come before the check for a block, so declining works in spite of one.
      if (decision === 'decline' || decision === 'not-here') {
        target.status = 'DECLINED';
        target.decidedAt = at;
        changed(ask, target, 'declined');
        return DONE;
      }
      if (decision !== 'send') return refusal(400, 'Send it, or decline');
      // A rule may still have been looking when they were blocked.
      if (!isHeardBy(target.ownerId, ask)) return refusal(409, 'You have blocked who asks', 'AskClosed');
      // Where no computer is named, the deciding device is the sender.
      const sender = agentDeviceId === undefined ? device : store.deviceOf(target.ownerId, agentDeviceId);
      if (!sender) return refusal(409, 'That computer is gone', 'NoComputers');
      const sealed = envelopeIn(choice);
      // Another device's computer needs to be told what to send.
      if (sender.id !== device.id && !sealed) return refusal(400, 'A choice is missing');
      Object.assign(target, { status: 'APPROVED', decidedAt: at, chosenAgentDeviceId: sender.id });
      // What is left of an earlier attempt that failed must not stay beside the new decision.
      delete target.sendFailed;
      delete target.choice;
      if (auto === true && device.kind === 'agent') target.auto = true;
      // The choice is kept only for another device; one that sends by itself knows it already.
      if (sealed && sender.id !== device.id) target.choice = { from: device.id, sealed, at };
      changed(ask, target, 'waiting');
      // Only after `changed` has kept the choice is its computer told to come for it.
      if (target.choice) word(ask, target);
      return DONE;
    }),

    'POST /teammate/targets/:target/failed': ofTarget(({ ask, target, device, body }) => {
      const { reason } = body;
      if (reason !== 'stopped' && !isFailure(reason)) return refusal(400, 'Why not?');
      // Only the computer that was chosen can report a failure, and only while the decision
      // stands.
      if (target.status !== 'APPROVED' || target.chosenAgentDeviceId !== device.id) {
        return refusal(409, 'Nothing is being sent from there', 'AskClosed');
      }
      // A gift isn't decided a second time: a failure ends the whole ask.
      if (ask.gift) {
        cancel(ask);
        return DONE;
      }
      // Being stopped isn't a failure, so no reason is handed on with it. Otherwise the computer
      // and its reason go along.
      decideAgain(store, target, reason === 'stopped' ? undefined : { agentDeviceId: device.id, reason });
      changed(ask, target, 'waiting');
      return DONE;
    }),

    'POST /teammate/targets/:target/look-again': ofTarget(({ ask, target, device, body }) => {
      if (isClosed(target)) return refusal(409, 'This ask is over', 'AskClosed');
      const at = new Date().toISOString();
      target.lookAgain = { at };
      // Sealed for the person's present devices alone; entries for other ids are dropped.
      const look = sealsFor(store.devicesOf(target.ownerId), body.look);
      target.look = store.putWord('look', target.id, look, { from: device.id, at });
      // Kept without `changed`, so the asker hears nothing of a new search.
      asks.keep();
      word(ask, target);
      return { at };
    }),

    'POST /teammate/targets/:target/schedule': ofTarget(({ ask, target, device, body }) => {
      const { at, ready } = body;
      if (isClosed(target)) return refusal(409, 'This ask is over', 'AskClosed');
      // Null takes the schedule away. Any other time has to lie before the ask expires, as nothing
      // could be sent after that.
      if (at !== null && !(isIsoTime(at) && at < ask.expiresAt))
        return refusal(400, 'Not at that time', 'BadTime');
      if (at === null) delete target.scheduled;
      else target.scheduled = { at, ready: ready === true && device.id === target.chosenAgentDeviceId };
      changed(ask, target, 'waiting');
      // A call that says whether things are ready changes the schedule without sending this word.
      if (ready === undefined) word(ask, target);
      return DONE;
    }),
  };

  function cancel(ask: KeptAsk): void {
    // An ask that is over stays as it ended, so cancelling twice changes nothing.
    if (ask.status !== 'OPEN') return;
    ask.status = 'CANCELLED';
    // Targets that are closed already keep their outcome. The ask is written once, after all of
    // them.
    for (const target of ask.targets) if (!isClosed(target)) endTarget(world, ask, target, 'CANCELLED');
    asks.keep();
  }
}

/**
 * Typed as unknown so that `includes` takes any value, while `satisfies` still checks the words
 * themselves.
 */
const SCOPES: readonly unknown[] = ['self', 'person', 'people', 'team'] satisfies AskScope[];

function isScope(value: unknown): value is AskScope {
  return SCOPES.includes(value);
}

function isFailure(value: unknown): value is SendFailure {
  return (SEND_FAILURES as readonly unknown[]).includes(value);
}

/** Longer than any sealed value of a fixed size. */
const SEALED_MAX = 64 * 1024;

export function envelopeIn(value: unknown): SealedEnvelope | null {
  // Object() lets null or nothing through without throwing; the missing fields then fail the
  // checks and give null.
  const { v, epk, nonce, ct } = Object(value) as SealedEnvelope;
  const isSealed = v === 1 && isPublicKey(epk) && b64ToBytes(nonce)?.length === 24;
  // Built anew from the four fields, so that whatever else was sent along isn't stored.
  return isSealed && typeof ct === 'string' && ct.length <= SEALED_MAX ? { v, epk, nonce, ct } : null;
}

export function sealsIn(value: unknown): DeviceSeals {
  // At most 100 entries are looked at. Those with a bad id or envelope are left out, and the
  // others still count.
  const seals = Object.entries(Object(value) as object).slice(0, 100);
  return Object.fromEntries(
    seals.flatMap(([id, seal]) => {
      const sealed = isId(id) && envelopeIn(seal);
      return sealed ? [[id, sealed]] : [];
    }),
  );
}

/** A file's key, or some words that are padded to one length. */
const WORD_MAX = 4 * 1024;

/** Such a short one for each of these devices, and for no others. */
export function sealsFor(devices: readonly { id: string }[], value: unknown): DeviceSeals {
  const given = Object(value) as DeviceSeals;
  // Picked by device first, so entries for strangers can't use up the 100 places in `sealsIn`.
  // `hasOwn` keeps ids such as 'constructor' from finding something that was never sent.
  const theirs = devices.flatMap(({ id }) => (Object.hasOwn(given, id) ? [[id, given[id]]] : []));
  const seals = Object.entries(sealsIn(Object.fromEntries(theirs)));
  // A seal that is too long is dropped by itself, and the other devices keep theirs.
  return Object.fromEntries(seals.filter(([, { ct }]) => ct.length <= WORD_MAX));
}
