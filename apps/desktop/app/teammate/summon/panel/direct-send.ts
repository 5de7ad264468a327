// Sends found files to whoever stands in the input line, each by one press. A second press reaches only those whom the first
// has missed.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { OwnSendStatus, SendAddress } from '#shared/teammate/records/own-sends.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { playHaptic } from '../../companion/sensory/browser-haptics.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { refusalReason } from '../../thread/sending/refusals.ts';
import { type KeepPress, PRESS_WAIT_MS } from '../drives/kept-presses.ts';
import { type AskDestination, isMyself } from '../people/destination.ts';
import { names as inWords } from '../results/names.ts';
import { mayBePrivate } from '../sending/flow/send-steps.ts';
import { requestIds } from '../sending/request-ids.ts';
import { followUnseen } from '../sending/unseen-sends.ts';

export interface SendLine {
  /**
   * "needs": the file must be looked at first. "away": it goes once its drive is connected. "locked": a rule forbids it.
   * "most": whom it didn't reach can't get it now, or takes none.
   */
  kind: 'needs' | 'away' | 'sending' | 'sent' | 'some' | 'most' | 'failed' | 'locked' | 'undone';
  /** Who has it, or will. */
  names: string[];
  /** Of "away". */
  drive?: string;
  /** Of "some" and "most": whom it didn't reach. */
  missed?: string[];
  /** Of "needs": the file. */
  ref?: string;
}

export interface DirectSend {
  line: SendLine | null;
  setLine(line: SendLine | null): void;
  send(row: FindRow, dest: AskDestination): Promise<void>;
  /** Takes back what is still here. */
  undo: (() => void) | null;
}

export interface DirectSendOptions {
  t: Translate;
  /** Somebody sees what becomes of it. */
  isShown: boolean;
  keepPress: KeepPress;
  /** Hears of each file that has reached somebody. */
  onSent(ref: string): void;
}

interface Target {
  key: string;
  label: string;
  to: SendAddress;
  workspaceId: string;
}

/** A file on its way to somebody. */
interface Going {
  ref: string;
  name: string;
  target: Target;
  /** Those who have the file as it is now. */
  have: Set<string>;
  isHeld: boolean;
}

/** Everything that is on its way, until it is known what has become of all of it. */
interface Round {
  /** To whom anything goes, by their keys. */
  names: Map<string, string>;
  /** By the request. */
  left: Map<string, Going>;
  /** Whom a file hasn't reached, by both. */
  missed: Map<string, string>;
  /** The names of those in a team whom one hasn't reached. */
  without: Set<string>;
  wasTakenBack: boolean;
  isLocked: boolean;
}

const log = createLogger('summon');

export function useDirectSend(host: TeammateHost, options: DirectSendOptions): DirectSend {
  const { t, isShown, keepPress, onSent } = options;
  const [line, setLine] = useState<SendLine | null>(null);
  const shownLine = useRef(line);
  shownLine.current = line;
  // After that, the file no longer goes.
  useEffect(() => {
    if (line?.kind !== 'away') return;
    const timer = setTimeout(() => setLine(null), PRESS_WAIT_MS);
    return () => clearTimeout(timer);
  }, [line]);
  const [isHeld, setHeld] = useState(false);
  const reached = useRef(new Map<string, Set<string>>());
  const round = useRef<Round | null>(null);
  const unseen = useRef<((status: OwnSendStatus) => void) | null>(null);

  const settle = useCallback((): void => {
    const { names, left, missed, without: ofTeam, wasTakenBack, isLocked } = round.current!;
    setHeld([...left.values()].some((going) => going.isHeld));
    if (left.size > 0) return;
    round.current = null;
    unseen.current = null;
    const without = new Set(missed.values());
    const lost = [...[...names].flatMap(([key, label]) => (without.has(key) ? [label] : [])), ...ofTeam];
    const got = [...names].flatMap(([key, label]) => (without.has(key) ? [] : [label]));
    if (got.length > 0) playHaptic('generic');
    if (lost.length === 0) setLine({ kind: 'sent', names: got });
    else if (got.length > 0) setLine({ kind: without.size > 0 ? 'some' : 'most', names: got, missed: lost });
    else setLine({ kind: isLocked ? 'locked' : wasTakenBack ? 'undone' : 'failed', names: lost });
  }, []);

  const [ids] = useState(requestIds);
  const hear = useCallback(
    (status: OwnSendStatus): void => {
      const { clientRequestId: id, stage } = status;
      const now = round.current;
      const going = now?.left.get(id);
      if (!now || !going) return;
      going.isHeld = stage === 'holding';
      now.wasTakenBack ||= stage === 'stopped';
      now.isLocked ||= status.reason === 'locked';
      ids.hear(status);
      if (stage === 'sent') {
        onSent(going.ref);
        for (const name of status.missed ?? []) now.without.add(name);
        if (status.missed) going.have.delete(going.target.key);
      }
      if (stage === 'failed' || stage === 'stopped') {
        const { ref, have, target } = going;
        have.delete(target.key);
        now.missed.set(`${target.key} ${ref}`, target.key);
      }
      if (stage !== 'holding' && stage !== 'sending') now.left.delete(id);
      settle();
    },
    [onSent, settle, ids],
  );
  useEffect(
    () => host.subscribe((event) => event.type === 'mine-send-status' && hear(event.status)),
    [host, hear],
  );
  const words = useRef(t);
  words.current = t;
  useEffect(() => {
    if (!isShown) return;
    return () => {
      const { names, left } = round.current ?? {};
      if (!names || !left) return;
      unseen.current = followUnseen(host, words.current, {
        to: inWords(words.current, [...names.values()]),
        files: new Map([...left].map(([id, { name }]) => [id, name])),
        held: [...left].flatMap(([id, going]) => (going.isHeld ? [id] : [])),
      });
    };
  }, [host, isShown]);

  const send = useCallback(
    async (row: FindRow, dest: AskDestination): Promise<void> => {
      const { mine } = host;
      if (!mine?.send || isMyself(dest)) return;
      const { ref, name, drive, away } = row;
      const targets = targetsOf(dest);
      const labels = targets.map(({ label }) => label);
      const waitFor = (missing: string): void => {
        const waits: SendLine = { kind: 'away', names: labels, drive: missing };
        setLine(waits);
        // Nothing goes that the panel no longer tells of.
        const act = () => void (shownLine.current === waits && send({ ...row, away: false }, dest));
        keepPress({ drive: missing, ref, act });
      };
      if (away && drive) return waitFor(drive);
      const needs = { kind: 'needs', names: labels, ref } as const;
      if (mayBePrivate(row)) return setLine(needs);
      // Once it has changed, nobody has it.
      const version = `${ref} ${row.modifiedAt ?? ''}`;
      const have = reached.current.get(version) ?? new Set();
      reached.current.set(version, have);
      round.current ??= {
        names: new Map(),
        left: new Map(),
        missed: new Map(),
        without: new Set(),
        wasTakenBack: false,
        isLocked: false,
      };
      const { names, left, missed } = round.current;
      const orders = targets.flatMap((target) => {
        names.set(target.key, target.label);
        if (have.has(target.key)) return [];
        const clientRequestId = ids.idFor(`${target.key} ${version}`);
        left.set(clientRequestId, { ref, name, target, have, isHeld: false });
        have.add(target.key);
        missed.delete(`${target.key} ${ref}`);
        return [{ clientRequestId, target }];
      });
      setLine({ kind: 'sending', names: [...names.values()] });
      let isUnseen = false;
      let isAway = false;
      for (const { clientRequestId, target } of orders) {
        const { to, workspaceId } = target;
        try {
          await mine.send({ ref, to, workspaceId, clientRequestId, confirmed: false });
        } catch (error) {
          log.warn('[summon] send failed', { err: errCode(error) });
          isUnseen ||= errCode(error) === 'NEEDS_CONFIRM';
          isAway ||= errCode(error) === 'DRIVE_OFFLINE';
          const reason = refusalReason(errCode(error));
          const status = { clientRequestId, stage: 'failed', reason } as const;
          unseen.current?.(status);
          hear(status);
        }
      }
      // They had it already.
      if (orders.length === 0 && left.size === 0 && missed.size === 0) settle();
      // The computer knows more of it than the list did.
      if (isUnseen) setLine(needs);
      else if (isAway && drive) waitFor(drive);
    },
    [host, hear, settle, keepPress, ids],
  );
  const undo = useCallback((): void => {
    for (const [id, going] of round.current?.left ?? []) {
      if (going.isHeld) void host.mine?.undo?.(id).catch(() => {});
    }
  }, [host]);
  return { line, setLine, send, undo: isHeld && host.mine?.undo ? undo : null };
}

function targetsOf({ people, team }: AskDestination): Target[] {
  if (team) {
    const { workspaceId, name } = team;
    return [{ key: `team:${workspaceId}`, label: name, to: { team: workspaceId }, workspaceId }];
  }
  return people.map(({ userId, called, workspaceIds }) => ({
    key: userId,
    label: called,
    to: { userId },
    workspaceId: workspaceIds[0] ?? '',
  }));
}
