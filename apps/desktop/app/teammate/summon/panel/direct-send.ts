// Sends one found file to whoever stands in the input line. A second press reaches only those whom the first has missed.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { SendAddress } from '#shared/teammate/records/own-sends.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { firstOf } from '../../thread/people/names.ts';
import { type AskDestination, isMyself } from '../people/destination.ts';

export interface SendLine {
  /** "needs": the file must be looked at first. */
  kind: 'needs' | 'sending' | 'sent' | 'some' | 'failed' | 'undone';
  /** Who has it, or will. */
  names: string[];
  /** Of "some": whom it didn't reach. */
  missed?: string[];
}

interface Target {
  key: string;
  label: string;
  to: SendAddress;
  workspaceId: string;
}

const log = createLogger('summon');

export interface DirectSend {
  line: SendLine | null;
  setLine(line: SendLine | null): void;
  send(row: FindRow, dest: AskDestination): Promise<void>;
  /** Takes back what is still here. */
  undo: (() => void) | null;
}

/** One press, until it is known what has become of it. */
interface Press {
  ref: string;
  names: string[];
  /** By the request: who hasn't got it yet. */
  left: Map<string, Target>;
  held: Set<string>;
  missed: string[];
  /** Those who have the file as it is now. */
  have: Set<string>;
  wasTakenBack: boolean;
}

/** `onSent` hears of each file that has reached somebody. */
export function useDirectSend(host: TeammateHost, onSent: (ref: string) => void): DirectSend {
  const [line, setLine] = useState<SendLine | null>(null);
  const [isHeld, setHeld] = useState(false);
  const reached = useRef(new Map<string, Set<string>>());
  const press = useRef<Press | null>(null);

  const settle = useCallback((): void => {
    const { ref, names, left, missed, wasTakenBack } = press.current!;
    if (left.size > 0) return;
    press.current = null;
    setHeld(false);
    const got = names.filter((name) => !missed.includes(name));
    if (got.length > 0) onSent(ref);
    if (missed.length === 0) setLine({ kind: 'sent', names });
    else if (got.length > 0) setLine({ kind: 'some', names: got, missed });
    else setLine({ kind: wasTakenBack ? 'undone' : 'failed', names: missed });
  }, [onSent]);

  const miss = useCallback((id: string): void => {
    const { left, missed, have } = press.current!;
    const { key, label } = left.get(id)!;
    have.delete(key);
    missed.push(label);
    left.delete(id);
  }, []);

  useEffect(
    () =>
      host.subscribe((event) => {
        if (event.type !== 'mine-send-status') return;
        const { clientRequestId: id, stage } = event.status;
        const now = press.current;
        if (!now?.left.has(id)) return;
        if (stage === 'holding') now.held.add(id);
        else now.held.delete(id);
        setHeld(now.held.size > 0);
        now.wasTakenBack ||= stage === 'stopped';
        if (stage === 'sent') now.left.delete(id);
        else if (stage === 'failed' || stage === 'stopped') miss(id);
        settle();
      }),
    [host, miss, settle],
  );

  const send = useCallback(
    async (row: FindRow, dest: AskDestination): Promise<void> => {
      const { mine } = host;
      if (!mine?.send || isMyself(dest) || press.current) return;
      const targets = targetsOf(dest);
      const names = targets.map(({ label }) => label);
      if (row.sensitive?.length || row.partial) return setLine({ kind: 'needs', names });
      // Once it has changed, nobody has it.
      const version = `${row.ref} ${row.modifiedAt ?? ''}`;
      const have = reached.current.get(version) ?? new Set();
      reached.current.set(version, have);
      const fresh = targets.filter(({ key }) => !have.has(key));
      const left = new Map(fresh.map((target) => [crypto.randomUUID() as string, target]));
      press.current = { ref: row.ref, names, left, held: new Set(), missed: [], have, wasTakenBack: false };
      setLine({ kind: 'sending', names });
      let isUnseen = false;
      for (const [clientRequestId, { key, to, workspaceId }] of [...left]) {
        try {
          have.add(key);
          await mine.send({ ref: row.ref, to, workspaceId, clientRequestId, confirmed: false });
        } catch (error) {
          log.warn('[summon] send failed', { err: errCode(error) });
          isUnseen ||= errCode(error) === 'NEEDS_CONFIRM';
          miss(clientRequestId);
        }
      }
      if (press.current) settle();
      // The computer knows more of it than the list did.
      if (isUnseen) setLine({ kind: 'needs', names });
    },
    [host, miss, settle],
  );
  const undo = useCallback((): void => {
    for (const id of press.current?.held ?? []) void host.mine?.undo?.(id).catch(() => {});
  }, [host]);
  return { line, setLine, send, undo: isHeld && host.mine?.undo ? undo : null };
}

function targetsOf({ people, team }: AskDestination): Target[] {
  if (team) {
    const { workspaceId, name } = team;
    return [{ key: `team:${workspaceId}`, label: name, to: { team: workspaceId }, workspaceId }];
  }
  return people.map(({ userId, name, workspaceIds }) => ({
    key: userId,
    label: firstOf(name),
    to: { userId },
    workspaceId: workspaceIds[0] ?? '',
  }));
}
