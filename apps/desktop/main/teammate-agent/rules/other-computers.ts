// Rules for folders of the person's other computers. Such a rule lives there; here stands what it says, and that it waits as long as
// that computer hasn't answered. The service carries the notes and can neither read, make nor repeat one.
import { open, sealedBy } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { EngineRule, NewGrant } from '#shared/teammate/standing/engine-records.ts';
import {
  type GrantNote,
  type GrantNoteSays,
  isKeepNote,
  parseRuleNote,
} from '#shared/teammate/standing/rule-note.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { persistently } from '../persistently.ts';
import { carryNote } from './carry-note.ts';
import { keepGrant, ruleOfGrant } from './grants.ts';
import { keptEverywhere } from './kept-everywhere.ts';
import type { RuleBook } from './rule-book.ts';
import { grantIn } from './rule-in.ts';

interface Told {
  /** The number of this computer's last note. */
  last: number;
  /** The last note that was heard of each other device. */
  heard: Record<string, number>;
  /** What hasn't been answered. */
  open: { to: string; note: GrantNote; isPosted: boolean }[];
}

export interface OtherComputers {
  start(): void;
  /** The rule waits there. Fails for a device that isn't the person's. */
  grant(grant: NewGrant): Promise<EngineRule>;
  /** True once it is off there, and false when no answer came for a moment. */
  stop(rule: EngineRule): Promise<boolean>;
  /** A rule of this computer that another one has made is on or off now. */
  tellState(rule: EngineRule): Promise<void>;
  /** Others may be the person's now than before: they hear what is kept back. */
  again(): void;
}

const PATIENCE_MS = 3000;

export async function otherComputers(core: AgentCore, book: RuleBook): Promise<OtherComputers> {
  const { device, service, ended, log } = core;
  const kept = await core.store<Told>('rule-notes', { last: 0, heard: {}, open: [] });
  const keeps = await keptEverywhere(core, book);
  const waiting = new Map<number, () => void>();
  let turn: Promise<unknown> = Promise.resolve();

  /** Also when that can't be found out without a network: then the note waits here. */
  const isMine = (deviceId: string) =>
    core.devices.mayDecide(deviceId).then(
      (key) => key !== null,
      () => true,
    );

  async function tell(to: string, says: GrantNoteSays): Promise<number> {
    if (!service) throw new AgentError('OFFLINE', 503);
    if (!(await isMine(to))) throw new AgentError('DEVICE_UNKNOWN', 409);
    // Also after this file was lost, it is higher than any before.
    const seq = Math.max(kept.value.last + 1, Date.now());
    const note: GrantNote = { v: 1, from: device.id, seq, ...says };
    kept.value.last = seq;
    kept.value.open.push({ to, note, isPosted: false });
    await kept.keep();
    post();
    return seq;
  }

  const posting = new Map<string, Promise<void>>();
  /** To each computer in their order. One at which too many wait already holds up no other. */
  function post(): void {
    for (const to of new Set(kept.value.open.map((one) => one.to))) {
      const before = posting.get(to) ?? Promise.resolve();
      posting.set(to, before.then(() => postTo(to)).catch(trouble));
    }
  }

  async function postTo(to: string): Promise<void> {
    for (;;) {
      const next = kept.value.open.find((one) => one.to === to && !one.isPosted);
      if (!next) return;
      const isThere = await carryNote(core, next.to, next.note);
      next.isPosted = true;
      // Nobody answers an answer.
      const isAnswered = next.note.kind === 'answer' || next.note.kind === 'state';
      if (isAnswered || !isThere) kept.value.open = kept.value.open.filter((one) => one !== next);
      await kept.keep();
      // A computer that is the person's no more sends nothing for them.
      const rule = !isThere && 'grant' in next.note && ruleOfGrant(book, next.note.grant);
      if (rule && rule.grant!.deviceId !== device.id) await settle(rule, false);
    }
  }

  async function hear(): Promise<void> {
    const { notes } = await persistently(
      () => service!.ask('GET /teammate/devices/:device/rules', { device: device.id }),
      ended,
    );
    for (const { id, from, sealed } of notes) {
      const key = await core.devices.mayDecide(from);
      const said = key && sealedBy(sealed, key) ? parseRuleNote(open(sealed, device.boxSecretKey)) : null;
      const note = said?.from === from ? said : null;
      if (note && isKeepNote(note)) await keeps.hear(note);
      else if (note && note.seq > (kept.value.heard[from] ?? 0)) {
        // A stop is carried out first, whatever ends now; nothing else is ever heard twice.
        if (note.kind === 'stop') await obey(note);
        kept.value.heard[from] = note.seq;
        await kept.keep();
        if (note.kind !== 'stop') await obey(note).catch(trouble);
      } else log.warn('[rules] a note was left', { from: String(from).slice(0, 8) });
      await service!.ask('DELETE /teammate/devices/:device/rules/:note', { device: device.id, note: id });
    }
  }

  async function obey(note: GrantNote): Promise<void> {
    if (note.kind === 'answer') return answered(note.from, note.to, note.isOn);
    const { words, dailyCap, ...grant } = grantIn(note.grant, '');
    if (note.kind === 'state') {
      const rule = grant.deviceId === note.from && ruleOfGrant(book, grant);
      if (rule) await settle(rule, note.isOn);
      return;
    }
    const isHere =
      grant.deviceId === device.id && core.folders.list().some(({ path }) => path === grant.folder);
    if (note.kind === 'grant' && isHere) {
      await keepGrant(book, grantIn(note.grant, ''), { madeBy: note.from });
    } else if (note.kind === 'stop') {
      const rule = ruleOfGrant(book, grant);
      if (rule) await book.change(rule.id, { enabled: false });
    }
    const isOn = ruleOfGrant(book, grant)?.enabled === true;
    await tell(note.from, { kind: 'answer', to: note.seq, isOn });
  }

  async function answered(from: string, to: number, isOn: boolean): Promise<void> {
    const asked = kept.value.open.find((one) => one.to === from && one.note.seq === to);
    if (!asked) return;
    kept.value.open = kept.value.open.filter((one) => one !== asked);
    await kept.keep();
    const { note } = asked;
    const rule = 'grant' in note && ruleOfGrant(book, note.grant);
    // A later word about the same rule is still on its way.
    const isLast = !kept.value.open.some(
      (one) => 'grant' in one.note && rule && ruleOfGrant(book, one.note.grant) === rule,
    );
    if (rule && isLast) await settle(rule, isOn);
    waiting.get(to)?.();
  }

  async function settle({ waits: _, ...rule }: EngineRule, isOn: boolean): Promise<void> {
    await book.replace({ ...rule, enabled: isOn });
  }

  const trouble = (error: unknown) => {
    if (!ended.aborted) log.warn('[rules] other computers', { code: errCode(error) });
  };
  const hearSoon = () => {
    turn = turn.then(hear).catch(trouble);
  };

  return {
    start() {
      service?.on((event) => {
        // What was said without a network is told also when nothing was missed meanwhile.
        if (event.type === 'resync' || (event.type === 'connection' && event.connected)) {
          hearSoon();
          post();
          keeps.again();
        } else if (event.type === 'choice' && event.data.ruleNotesFor === device.id) hearSoon();
      });
    },
    async grant(grant) {
      await tell(grant.deviceId, { kind: 'grant', grant });
      return keepGrant(book, grant, { waits: 'start' });
    },
    async stop(rule) {
      const { grant } = rule;
      if (!grant) return false;
      if (!(await isMine(grant.deviceId))) {
        await settle(rule, false);
        return true;
      }
      const seq = await tell(grant.deviceId, { kind: 'stop', grant });
      await book.change(rule.id, { waits: 'stop' });
      const answer = Promise.withResolvers<void>();
      waiting.set(seq, answer.resolve);
      const patience = setTimeout(answer.resolve, PATIENCE_MS);
      await answer.promise;
      clearTimeout(patience);
      waiting.delete(seq);
      return book.find(rule.id)?.enabled !== true;
    },
    async tellState(rule) {
      if (!rule.madeBy || !rule.grant) return;
      await tell(rule.madeBy, { kind: 'state', grant: rule.grant, isOn: rule.enabled });
    },
    again: () => keeps.again(),
  };
}
