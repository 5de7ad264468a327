// What the person's devices have done with the person's files lately. Whoever reads of something that they didn't do knows
// that a device isn't in their own hands.

import { type ReactNode, useId } from 'react';
import type { ActivityNote, ChainDeviceRow, ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import { relTime } from '../../../thread/computers/computer-line.ts';
import { joinedName } from './joined-name.ts';

const MOST = 6;

export interface LatelyProps {
  chain: Pick<ChainUi, 'activity'>;
  devices: readonly ChainDeviceRow[];
}

export function Lately({ chain, devices }: LatelyProps): ReactNode {
  const { t, locale } = useTranslation();
  const titleId = useId();
  const { answer, failure } = useAnswer(
    'my-devices',
    'activity',
    () => chain.activity(),
    t('teammate.mydev.lately.unread'),
  );
  const notes = newestOf(answer ?? []);
  if (!failure && notes.length === 0) return null;
  return (
    <section className="td-lately" aria-labelledby={titleId}>
      <h3 id={titleId}>{t('teammate.mydev.lately.title')}</h3>
      {failure && <p>{failure}</p>}
      {notes.length > 0 && (
        <ul className="td-named">
          {notes.map((note) => (
            <li key={note.id} data-testid="device-did">
              <span>{toldOf(t, note, devices)}</span>
              <small>{relTime(Math.min(0, Date.parse(note.at) - Date.now()), locale)}</small>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

function newestOf(notes: readonly ActivityNote[]): ActivityNote[] {
  return notes
    .filter(({ at }) => !Number.isNaN(Date.parse(at)))
    .sort((a, b) => Date.parse(b.at) - Date.parse(a.at))
    .slice(0, MOST);
}

function toldOf(t: Translate, note: ActivityNote, devices: readonly ChainDeviceRow[]): string {
  const { kind, by, byName, from, fromName, name, answered = 0 } = note;
  const nameOf = (id: string | null, known: string | null): string => {
    const device = devices.find(({ deviceId }) => deviceId === id);
    return known ?? (device ? joinedName(t, device) : t('teammate.mydev.is.device'));
  };
  const device = nameOf(by, byName);
  if (kind === 'searched') return t('teammate.mydev.lately.searched', { device, count: answered });
  const told = { device, from: nameOf(from, fromName) };
  return name ? t('teammate.mydev.lately.opened', { ...told, name }) : t('teammate.mydev.lately.file', told);
}
