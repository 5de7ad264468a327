// What staff note of teams while they go through the list. The notes are saved one after the other, so that a slow one never
// wins over a newer one; what is chosen shows at once, and the old value again when it is refused.
import { useRef, useState } from 'react';
import type { PilotNote, PilotTeam } from '#shared/service/admin/analytics/teammate-pilot.ts';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { apiErr } from '../../../../core/service/api-err.ts';
import { api } from '../../../requests/api.ts';

export type NoteChange = Pick<PilotNote, 'pilot'> | Pick<PilotNote, 'payment'>;

export interface TeamNotes {
  /** The ids of the workspaces whose note is being saved, or waits for that. */
  saving: ReadonlySet<string>;
  onNote(workspaceId: string, change: NoteChange): void;
  /** The team with what was chosen for it. */
  noted(team: PilotTeam): PilotTeam;
}

type Chosen = ReadonlyMap<string, Partial<PilotNote>>;
const NOTHING: Chosen = new Map();

/** `reload` asks for the figures that follow from the notes, once the last one is saved. */
export function useTeamNotes(reload: () => unknown): TeamNotes {
  const [chosen, setChosen] = useState(NOTHING);
  const [saving, setSaving] = useState<ReadonlySet<string>>(new Set());
  const last = useRef<Promise<unknown>>(Promise.resolve());
  const waiting = useRef(0);

  const save = async (id: string, change: NoteChange): Promise<void> => {
    try {
      await api('PUT', `/api/v1/sys-admin/analytics/teammate-pilot/teams/${encodeURIComponent(id)}`, change);
    } catch (failure) {
      showToast(`The note wasn’t saved: ${apiErr(failure)}`, { kind: 'error' });
      setChosen((now) => new Map(now).set(id, without(now.get(id), change)));
    }
    setSaving((now) => new Set([...now].filter((one) => one !== id)));
    waiting.current -= 1;
    if (waiting.current > 0) return;
    await reload();
    // Unless there are newer ones, the answer has them all.
    if (waiting.current === 0) setChosen(NOTHING);
  };

  return {
    saving,
    onNote(id, change) {
      waiting.current += 1;
      setChosen((now) => new Map(now).set(id, { ...now.get(id), ...change }));
      setSaving((now) => new Set([...now, id]));
      last.current = last.current.then(() => save(id, change));
    },
    noted: (team) => ({ ...team, ...chosen.get(team.workspaceId) }),
  };
}

function without(note: Partial<PilotNote> = {}, change: NoteChange): Partial<PilotNote> {
  return Object.fromEntries(Object.entries(note).filter(([name]) => !(name in change)));
}
