// "Send the lease to Ben", Enter: the card says which file goes to whom. Enter once more, and it goes. Whatever is typed
// meanwhile ends it, so that nothing goes which the words on the screen don't say.
import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { keyOf } from '#shared/frame/key-of.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import type { ShareBridge, ShareRoad } from '#shared/shell/summon-bridge.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { sayWithout } from '../../../companion/status/sent-without.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { useArmed } from '../../../thread/docks/pieces/use-armed.ts';
import type { PeopleDirectory } from '../../people/directory.ts';
import { personRecipient } from '../../people/recipients.ts';
import { compile, type SendPlan } from '../../sentence/compile.ts';
import type { ShownMine } from '../../session/settle-answer.ts';
import { asKnownNow } from '../as-known-now.ts';
import {
  foldedName,
  type RecipientSources,
  type ResolvedRecipient,
  recipientId,
  recipientName,
  resolveRecipient,
} from './resolve-recipient.ts';
import { filesToSend, mayBePrivate, RESULTS, roadFor, type SendCardStep, type SendStep } from './send-steps.ts';
import { type SealedSends, useSealedSends } from './use-sealed-sends.ts';

export interface SendFlowLine {
  kind: 'failed' | 'no-app' | 'too-many' | 'copied';
  n?: number;
}

export interface SendFlow {
  /** Null for a text that sends nothing. */
  plan: SendPlan | null;
  ctx: SendStep;
  busy: boolean;
  line: SendFlowLine | null;
  sends: SealedSends;
  /** True when the key was the flow's own: nothing else comes of it then. */
  onKey(event: KeyboardEvent): boolean;
  /** What Enter does on the sentence: looks whom it means, and opens the card. */
  begin(): void;
  /** Of several people with the same name. */
  choose(who: ResolvedRecipient): void;
  /** Whether this file goes, too. */
  toggle(ref: string): void;
  /** What the card's button does. */
  confirm(): void;
  /** False while what the card says has only just come: nobody can have read it, and nothing goes. */
  isArmed: boolean;
  back(): void;
}

export interface SendFlowOptions {
  host: TeammateHost;
  share?: ShareBridge | undefined;
  d: PeopleDirectory;
  text: string;
  /** The text only searches, or asks: somebody stands in the line already. */
  isOff: boolean;
  /** The panel is on the screen. */
  isShown: boolean;
  mine: ShownMine | null;
  /** The refs that the person has picked, or gone to by key. */
  chosen: readonly string[];
  onClose(): void;
  /** Hears what was done with which files. */
  onActs?(act: string, refs: readonly string[]): void;
}

const log = createLogger('summon');

export function useSendFlow(options: SendFlowOptions): SendFlow {
  const { host, share, d, text, isOff, isShown, mine, chosen, onClose, onActs } = options;
  const canSend = Boolean(host.mine?.send && d.people.length > 0);
  const plan = useMemo(() => {
    const read = !isOff && (canSend || share) ? compile(text) : null;
    return read?.act === 'send' ? read : null;
  }, [text, isOff, canSend, share]);
  /** Each belongs to the text for which it was made. */
  const [at, setAt] = useState({ text, ctx: RESULTS });
  const { t, locale } = useTranslation();
  const [line, setLine] = useState<{ text: string; line: SendFlowLine } | null>(null);
  const [busy, setBusy] = useState(false);
  const waiting = useRef<string | null>(null);
  const reading = useRef<string | null>(null);
  const services = useRef<readonly ShareRoad[]>([]);
  const now = useRef(text);
  now.current = text;
  const sends = useToldSends(useSealedSends(host, isShown), onActs);
  const { progress, forget } = sends;
  const isArrived = progress?.done === true && progress.failed === 0;
  const [arrivedAt, setArrivedAt] = useState<string | null>(null);
  if (isArrived !== (arrivedAt !== null)) setArrivedAt(isArrived ? text : null);
  // "Sent" below other files would say it of those.
  useEffect(() => {
    if (arrivedAt !== null && arrivedAt !== text) forget();
  }, [arrivedAt, text, forget]);
  const ctx = at.text === text ? at.ctx : RESULTS;
  const go = (next: SendStep): void => setAt({ text, ctx: next });
  const hasRows = plan !== null && mine?.q === plan.find && mine.rows.length > 0;

  // Whoever presses once more for want of an answer hasn't read what has just come.
  const isNew = ctx.step === 'card' && (ctx.isLate || ctx.isWarned);
  const isArmed = useArmed(`${ctx.step} ${isNew && ctx.isWarned}`, !isNew);

  function openCard(who: ResolvedRecipient, isLate = false): void {
    if (!plan || !mine || !hasRows) return;
    const road = roadFor(plan.via, who, services.current);
    go({ step: 'card', to: who, road, ...filesToSend(mine, chosen), isWarned: false, isLate });
  }

  async function read({ to }: SendPlan, isLate = false): Promise<void> {
    // A second press would open the card once more, after the first one has sent it.
    if (reading.current === text) return;
    reading.current = text;
    const [memory, ways] = await Promise.all([
      share?.memory().catch(() => ({}) as Record<string, string>),
      share?.services().catch(() => []),
    ]);
    services.current = ways ?? [];
    const sources: RecipientSources = {
      teammates: canSend ? teammatesIn(d) : [],
      remembered: (name) => (memory && Object.hasOwn(memory, name) ? memory[name] : undefined),
      ...(share && { contacts: share.contacts }),
    };
    const match = await resolveRecipient(to, sources);
    if (reading.current === text) reading.current = null;
    if (now.current !== text) return;
    // The Anna of the last time has to be seen before it goes to her again.
    if (match.kind === 'one') openCard(match.who, isLate || match.remembered);
    else if (match.kind === 'many') go({ step: 'which', name: to, options: match.options });
    else go({ step: 'none', name: to });
  }

  // Enter came before the files.
  useEffect(() => {
    if (waiting.current !== null && waiting.current !== text) waiting.current = null;
    if (waiting.current === null || !plan || !hasRows) return;
    waiting.current = null;
    void read(plan, true);
  });

  async function send(card: SendCardStep): Promise<void> {
    const picked = card.rows.filter(({ ref }) => card.picked.includes(ref));
    const rows = asKnownNow(picked, mine?.all ?? []);
    if (busy || !isArmed || rows.length === 0) return;
    if (!card.isWarned && rows.some(mayBePrivate)) return go({ ...card, isWarned: true });
    setBusy(true);
    setLine(null);
    try {
      if (card.road === 'tiravel') await sendSealed(card, rows);
      else await handOff(card);
    } catch (error) {
      log.warn('[send] failed', { road: card.road, err: errCode(error) });
      setLine({ text, line: { kind: 'failed' } });
    }
    setBusy(false);
  }

  async function sendSealed(card: SendCardStep, rows: SendCardStep['rows']): Promise<void> {
    const { to } = card;
    const person = to.kind === 'teammate' && d.people.find(({ userId }) => userId === to.person.userId);
    if (!person) throw new Error('[send] nobody to send to');
    const { needsConfirm } = await sends.send(
      rows,
      [personRecipient(person)],
      recipientName(to),
      card.isWarned,
    );
    if (now.current === text) go(needsConfirm ? { ...card, isWarned: true } : RESULTS);
  }

  async function handOff({ to, road, picked }: SendCardStep): Promise<void> {
    if (!share || road === 'tiravel') return;
    sends.forget();
    const { ok, tooMany, recipientFilled, without } = await share.handOff({
      via: road,
      refs: [...picked],
      ...(to.kind === 'contact' && { to: to.contact.id }),
      ...(road === 'mail' && plan?.find && { subject: plan.find }),
    });
    log.info('[send] hand-off', { via: road, files: picked.length, ok, filled: recipientFilled === true });
    sayWithout(t, locale, without);
    if (ok) onActs?.(road === 'more' ? 'unseen' : 'handoff', picked);
    if (ok && road !== 'more') onClose();
    if (!ok) setLine({ text, line: tooMany ? { kind: 'too-many', n: tooMany } : { kind: 'no-app' } });
  }

  function begin(): void {
    if (plan && hasRows) void read(plan);
    else waiting.current = text;
  }

  async function copy(): Promise<void> {
    const isDone = await share!.copy!([...chosen]).catch(() => false);
    sends.forget();
    setLine({ text, line: isDone ? { kind: 'copied', n: chosen.length } : { kind: 'no-app' } });
  }

  function choose(who: ResolvedRecipient): void {
    if (plan) void share?.remember(foldedName(plan.to), recipientId(who)).catch(() => {});
    openCard(who);
  }

  function back(): void {
    waiting.current = null;
    go(RESULTS);
  }

  function onKey(event: KeyboardEvent): boolean {
    const isOwn = act(event);
    if (isOwn) event.preventDefault();
    return isOwn;
  }

  function act(event: KeyboardEvent): boolean {
    const key = keyOf(event);
    if (key === null) return false;
    const isHeld = event.ctrlKey || event.metaKey || event.altKey;
    if (isCopy(event) && chosen.length > 0 && share?.copy && ctx.step === 'results') {
      void copy();
      return true;
    }
    if (!plan) return false;
    if (ctx.step === 'card' && isAll(event)) {
      go({ ...ctx, picked: ctx.rows.map(({ ref }) => ref), isWarned: false });
      return true;
    }
    const isButton =
      event.target instanceof Element && event.target.closest('button, [type=checkbox]') !== null;
    if (key === 'Escape' && ctx.step !== 'results') back();
    else if (ctx.step === 'which' && /^[1-9]$/.test(key) && !isHeld) {
      const option = ctx.options[Number(key) - 1];
      if (!option) return false;
      choose(option);
    } else if (key === 'Enter' && !event.shiftKey && !isHeld && !isButton) {
      // A key that is held down says nothing new.
      if (event.repeat) return true;
      if (ctx.step === 'card') void send(ctx);
      else if (ctx.step === 'results') begin();
    } else return false;
    return true;
  }

  return {
    plan,
    ctx,
    busy,
    line: line?.text === text ? line.line : null,
    sends,
    onKey,
    begin,
    choose,
    toggle(ref) {
      if (ctx.step !== 'card') return;
      const picked = ctx.picked.includes(ref) ? ctx.picked.filter((one) => one !== ref) : [...ctx.picked, ref];
      // Another file may be private, too.
      go({ ...ctx, picked, isWarned: false });
    },
    confirm: () => void (ctx.step === 'card' && send(ctx)),
    isArmed,
    back,
  };
}

function useToldSends(sends: SealedSends, onActs: SendFlowOptions['onActs']): SealedSends {
  const last = useRef<string[]>([]);
  const { send, undo } = sends;
  return {
    ...sends,
    async send(rows, ...whom) {
      last.current = rows.map(({ ref }) => ref);
      const outcome = await send(rows, ...whom);
      if (outcome.reached.length > 0) onActs?.('send', last.current);
      return outcome;
    },
    undo:
      undo &&
      (() => {
        undo();
        onActs?.('undo', last.current);
      }),
  };
}

/** In the line, the key marks its letters. */
export function isAll(event: KeyboardEvent): boolean {
  const { ctrlKey, metaKey, altKey, shiftKey, target } = event;
  const isKey =
    commandLetter(event) === 'a' && (isAppleSystem(navigator) ? metaKey : ctrlKey) && !altKey && !shiftKey;
  return isKey && !(target instanceof HTMLInputElement && target.type === 'text' && target.value !== '');
}

/** Of files: where letters are marked in the line, the key copies those. */
function isCopy(event: KeyboardEvent): boolean {
  const { ctrlKey, metaKey, altKey, shiftKey, target } = event;
  const isKey =
    commandLetter(event) === 'c' && (isAppleSystem(navigator) ? metaKey : ctrlKey) && !altKey && !shiftKey;
  return isKey && !(target instanceof HTMLInputElement && target.selectionStart !== target.selectionEnd);
}

/** Whoever shares no workspace can't be reached. */
function teammatesIn({ people }: PeopleDirectory): RecipientSources['teammates'] {
  return people.flatMap(({ userId, name, avatarUrl, workspaceIds: [ws] }) =>
    ws === undefined ? [] : [{ userId, name, avatarUrl, ws }],
  );
}
