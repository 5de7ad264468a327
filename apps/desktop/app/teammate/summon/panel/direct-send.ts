// Sends one found file to whoever stands in the input line. A second press reaches only those whom the first has missed.
import { useCallback, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { SendAddress } from '#shared/teammate/records/own-sends.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { firstOf } from '../../thread/people/names.ts';
import { type AskDestination, isMyself } from '../people/destination.ts';

export interface SendLine {
  /** "needs": the file must be looked at first. */
  kind: 'needs' | 'sending' | 'sent' | 'some' | 'failed';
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
}

/** `onSent` hears of each file that has reached somebody. */
export function useDirectSend(host: TeammateHost, onSent: (ref: string) => void): DirectSend {
  const [line, setLine] = useState<SendLine | null>(null);
  const reached = useRef(new Map<string, Set<string>>());
  const isSending = useRef(false);

  const send = useCallback(
    async (row: FindRow, dest: AskDestination): Promise<void> => {
      const { mine } = host;
      if (!mine?.send || isMyself(dest) || isSending.current) return;
      const targets = targetsOf(dest);
      const names = targets.map(({ label }) => label);
      if (row.sensitive?.length || row.partial) {
        setLine({ kind: 'needs', names });
        return;
      }
      // Once it has changed, nobody has it.
      const version = `${row.ref} ${row.modifiedAt ?? ''}`;
      const have = reached.current.get(version) ?? new Set();
      reached.current.set(version, have);
      isSending.current = true;
      setLine({ kind: 'sending', names });
      const missed: string[] = [];
      const before = have.size;
      for (const { key, label, to, workspaceId } of targets) {
        if (have.has(key)) continue;
        try {
          const clientRequestId = crypto.randomUUID();
          await mine.send({ ref: row.ref, to, workspaceId, clientRequestId, confirmed: false });
          have.add(key);
        } catch (error) {
          log.warn('[summon] send failed', { err: errCode(error) });
          missed.push(label);
        }
      }
      isSending.current = false;
      const got = names.filter((name) => !missed.includes(name));
      if (have.size > before) onSent(row.ref);
      if (missed.length === 0) setLine({ kind: 'sent', names });
      else setLine(got.length > 0 ? { kind: 'some', names: got, missed } : { kind: 'failed', names: missed });
    },
    [host, onSent],
  );
  return { line, setLine, send };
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
