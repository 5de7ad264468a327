// What is kept back on one of the person's computers is kept back on all of them: by their rules, and because others have sent it
// to them alone. Each computer tells the others. The last word about a rule holds, also that it is off or was taken away.
import { isDeepStrictEqual } from 'node:util';
import { errCode } from '#shared/crypto/err-code.ts';
import type { EngineRule } from '#shared/teammate/standing/engine-records.ts';
import type { KeepNote, KeepNoteSays, KeptRule } from '#shared/teammate/standing/rule-note.ts';
import type { AgentCore } from '../agent-core.ts';
import { heardHere, saidToOthers } from './between-computers.ts';
import { carryNote } from './carry-note.ts';
import { isSameRule, type RuleBook } from './rule-book.ts';

interface Kept {
  /** By a rule's id, the last word about it. Null: it keeps nothing back any more. */
  words: Record<string, { at: number; rule: KeptRule | null }>;
  /** By a computer's id and a rule's, the time of the last word that was told there. */
  told: Record<string, Record<string, number>>;
  /** By a computer's id, of how many files that came from others it was told. */
  came: Record<string, number>;
}

const FILES_IN_NOTE = 500;
/** In place of one computer's id. */
const EVERY = '';

export interface KeptEverywhere {
  /** Tells the other computers what they don't know yet. Some may be the person's only now. */
  again(): void;
  /** Fails when it can't be written: then it is to be heard once more. */
  hear(note: KeepNote): Promise<void>;
}

export async function keptEverywhere(core: AgentCore, book: RuleBook): Promise<KeptEverywhere> {
  const { device, service, ended, log } = core;
  const { home } = core.desk;
  const kept = await core.store<Kept>('kept-everywhere', { words: {}, told: {}, came: {} });
  const { words, told, came } = kept.value;
  const heardNow = new Set<string>();

  /** True when something was said here since. */
  function noteOwn(): boolean {
    let isNew = false;
    const say = (id: string, rule: KeptRule | null) => {
      if (heardNow.has(id)) return;
      words[id] = { at: Math.max(Date.now(), (words[id]?.at ?? 0) + 1), rule };
      isNew = true;
    };
    for (const rule of book.list()) {
      const said = rule.effect === 'auto' ? null : saidToOthers(rule, home);
      if (!isDeepStrictEqual(words[rule.id]?.rule ?? null, said)) say(rule.id, said);
    }
    // A book that was lost takes nothing back.
    for (const [id, { rule }] of Object.entries(words)) if (rule && book.removed(id)) say(id, null);
    return isNew;
  }

  async function tellAll(): Promise<void> {
    await kept.keep();
    const devices = await core.devices.mine();
    for (const { id, kind } of devices) {
      if (kind === 'agent' && id !== device.id && (await core.devices.mayDecide(id)))
        inTurn(id, () => tellOne(id));
    }
  }

  async function tellOne(to: string): Promise<void> {
    const carry = (says: KeepNoteSays, seq: number, slot?: string) =>
      carryNote(core, to, { v: 1, from: device.id, seq, ...says }, slot);
    // Whatever it has told before it was known here was left.
    if (!told[to]) {
      if (!(await carry({ kind: 'hears' }, Date.now()))) return;
      told[to] ??= {};
      await kept.keep();
    }
    // It may ask for all of it anew meanwhile.
    const toldOf = (id: string) => told[to]?.[id] ?? 0;
    for (const [id, { at, rule }] of Object.entries(words)) {
      if (toldOf(id) >= at) continue;
      const isThere = await carry({ kind: 'kept', id, rule }, at).catch((error) => {
        if (ended.aborted || 'status' in Object(error)) throw error;
        // It names more than a note can hold: the others are told all the same.
        log.warn('[rules] a kept rule is too long for a note', { code: errCode(error) });
        return true;
      });
      if (!isThere) return;
      told[to] = { ...told[to], [id]: at };
      await kept.keep();
    }
    const files = core.receiving.came.fromOthers();
    for (let known = came[to] ?? 0; known < files.length; known = came[to] ?? 0) {
      // At a computer that is off for months, one note waits that grows, and not one for each file.
      const from = known - (known % FILES_IN_NOTE);
      const next = files.slice(from, from + FILES_IN_NOTE);
      if (!(await carry({ kind: 'came', files: next }, Date.now(), `came-${from}`))) return;
      if ((came[to] ?? 0) === known) came[to] = from + next.length;
      await kept.keep();
    }
  }

  /** What the person has said at several computers stands once. Folders may lie elsewhere on each: those rules all stay. */
  async function leaveOne(rule: EngineRule): Promise<void> {
    if (rule.folders.length > 0) return;
    const same = book.list().filter((one) => one.enabled === rule.enabled && isSameRule(one, rule));
    // All computers leave the same one.
    const [, ...others] = same.map(({ id }) => id).sort();
    for (const id of others) {
      // Whatever was changed in it since, on a computer that tells of it later, is a later word.
      words[id] = { at: (words[id]?.at ?? 0) + 1, rule: null };
      await book.remove(id);
    }
    if (others.length > 0) tell();
  }

  const turns = new Map<string, Promise<void>>();
  const asked = new Set<string>();
  /** After what goes on for the same computer. One that was off for so long that no more notes wait there holds up no other. */
  function inTurn(of: string, act: () => Promise<void>): void {
    if (asked.has(of)) return;
    asked.add(of);
    const before = turns.get(of) ?? Promise.resolve();
    const turn = before.then(() => {
      asked.delete(of);
      return act();
    });
    turns.set(
      of,
      turn.catch((error) => {
        if (!ended.aborted) log.warn('[rules] not told to all computers', { code: errCode(error) });
      }),
    );
  }
  const tell = (): void => {
    if (service) inTurn(EVERY, tellAll);
  };

  const tellNew = (): void => {
    if (noteOwn()) tell();
  };
  book.onChange(tellNew);

  return {
    again() {
      noteOwn();
      tell();
    },
    async hear(note) {
      if (note.kind === 'came') return core.receiving.came.heard(note.files);
      if (note.kind === 'hears') {
        told[note.from] = {};
        came[note.from] = 0;
        await kept.keep();
        return tell();
      }
      noteOwn();
      const { id, from, seq: at } = note;
      const before = words[id];
      if (told[from]) told[from][id] = at;
      if (before && before.at > at) return tell();
      const known = book.find(id);
      // One that is put back has its folders as they were here.
      const rule = note.rule && heardHere(id, note.rule, known ?? book.removed(id), home);
      if (note.rule && !rule) return log.warn('[rules] a kept rule was left', { from: from.slice(0, 8) });
      // As it would be said from here: it is no news then.
      words[id] = { at, rule: rule && saidToOthers(rule, home) };
      heardNow.add(id);
      try {
        if (rule && known) await book.replace(rule);
        else if (rule) {
          await book.add([rule]);
          await leaveOne(rule);
        } else if (known && known.effect !== 'auto') await book.remove(id);
        await kept.keep();
      } catch (error) {
        if (before) words[id] = before;
        else delete words[id];
        throw error;
      } finally {
        heardNow.delete(id);
        // The person may have said something else meanwhile.
        tellNew();
      }
    },
  };
}
