// The names of one class: more of them, fewer of them, or none at all.

import { X } from 'lucide-react';
import { type ReactNode, useId, useRef, useState } from 'react';
import type { ClassMember, TeacherClass } from '#shared/service/classes.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { parseRosterPaste, sharedNames, typedSince } from './roster-paste.ts';

export interface RosterEditorProps {
  of: TeacherClass;
  /** The names to be added, as they are typed so far. */
  typed: string;
  onTyped(text: string): void;
  onChanged(members: ClassMember[]): void;
  onDeleted(): void;
}

const log = createLogger('GiveToClass');

export function RosterEditor(props: RosterEditorProps): ReactNode {
  const { of: shown, typed, onTyped, onChanged, onDeleted } = props;
  const { members } = shown;
  const { t } = useTranslation();
  const [isBusy, setBusy] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [asked, setAsked] = useState<ClassMember | 'class' | null>(null);
  const [withAnswers, setWithAnswers] = useState(false);
  const boxId = useId();
  const latest = useRef(typed);
  latest.current = typed;
  const names = parseRosterPaste(typed);
  const shared = sharedNames(
    names,
    members.map(({ name }) => name),
  );

  const run = async (what: string, step: () => Promise<void>): Promise<void> => {
    if (isBusy) return;
    setBusy(true);
    setFailed(false);
    try {
      await step();
    } catch (error) {
      log.warn(`[give-class] ${what} failed`, errText(error, 'no reason given').slice(0, 100));
      setFailed(true);
    }
    setBusy(false);
  };
  const question = (about: typeof asked): void => {
    setAsked(about);
    setWithAnswers(false);
  };
  const add = () =>
    run('add', async () => {
      const answer = await ask('POST /classes/:class/members', { class: shown.id }, { body: { names } });
      onTyped(typedSince(latest.current, names));
      onChanged(answer.members);
    });
  const remove = ({ id }: ClassMember) =>
    run('remove', async () => {
      const query = { deleteAnswers: withAnswers };
      await ask('DELETE /classes/:class/members/:member', { class: shown.id, member: id }, { query });
      onChanged(members.filter((member) => member.id !== id));
      question(null);
    });
  const deleteClass = () =>
    run('delete class', async () => {
      const query = { deleteAnswers: withAnswers };
      await ask('DELETE /classes/:class', { class: shown.id }, { query });
      onDeleted();
    });

  return (
    <div className="gs-roster">
      {members.length === 0 && <p>{t('giveClass.roster.empty')}</p>}
      <ul aria-label={t('giveClass.roster.names', { name: shown.name })}>
        {members.map((member) => (
          <li key={member.id}>
            <span dir="auto">{member.name}</span>
            <IconButton
              label={t('giveClass.roster.remove', { name: member.name })}
              aria-expanded={asked === member}
              onClick={() => question(member)}
            >
              <X size={14} />
            </IconButton>
          </li>
        ))}
      </ul>
      {asked && (
        <div className="gs-question" role="group" aria-labelledby={`${boxId}-asked`}>
          <p id={`${boxId}-asked`}>
            {asked === 'class'
              ? t('giveClass.roster.deleteQuestion', { name: shown.name })
              : t('giveClass.roster.removeQuestion', { name: asked.name })}
          </p>
          <label>
            <input
              type="checkbox"
              checked={withAnswers}
              onChange={({ target }) => setWithAnswers(target.checked)}
            />
            {t('giveClass.roster.deleteOwnAnswers')}
          </label>
          <div>
            <Button onClick={() => question(null)}>{t('common.cancel')}</Button>
            <Button
              look="danger"
              busy={isBusy}
              onClick={() => void (asked === 'class' ? deleteClass() : remove(asked))}
            >
              {t(asked === 'class' ? 'giveClass.roster.deleteClass' : 'giveClass.roster.removeConfirm')}
            </Button>
          </div>
        </div>
      )}
      <label htmlFor={boxId}>{t('giveClass.roster.addLabel')}</label>
      <textarea
        id={boxId}
        className={quietInputClass}
        rows={2}
        dir="auto"
        value={typed}
        onChange={({ target }) => onTyped(target.value)}
      />
      {shared.length > 0 && <p role="alert">{t('giveClass.sheet.sameNames', { names: shared.join(', ') })}</p>}
      {hasFailed && <p role="alert">{t('giveClass.roster.failed')}</p>}
      <div className="gs-row">
        <Button
          look="outline"
          busy={isBusy && !asked}
          disabled={names.length === 0 || shared.length > 0}
          onClick={() => void add()}
        >
          {t('giveClass.roster.add')}
        </Button>
        <Button onClick={() => question('class')}>{t('giveClass.roster.deleteClass')}</Button>
      </div>
    </div>
  );
}
