// At the top of a course's folder: the lesson that comes next, or the offer to make it, and when the class meets.
import { BellOff, CalendarDays, Ellipsis, GraduationCap, X } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { markShown, wasSeenBefore } from './confirm-memory.ts';
import {
  type ClassSchedule,
  type CourseRowState,
  courseRowState,
  type Lesson,
  shouldAskSchedule,
} from './course.ts';
import {
  classDayWord,
  DEFAULT_CLASS_TIME,
  deviceTimeZone,
  makePromptFor,
  nextClassPhrase,
  splitLessonTitle,
  weekdayName,
} from './course-words.ts';
import { useCourse } from './use-course.ts';
import './next-lesson-row.css';

export interface NextLessonRowProps {
  folderId: string;
  /** Another one reads the course again. */
  refreshKey?: unknown;
  onOpenLesson(lesson: Lesson): void;
  /** Left out for whoever may change nothing in the folder. `name` is what the lesson is called. */
  onMakeLesson?(wish: { name: string; prompt: string }): void;
}

const REMIND_AT = '19:00';

export function NextLessonRow({
  folderId,
  refreshKey,
  onOpenLesson,
  onMakeLesson,
}: NextLessonRowProps): ReactNode {
  const { t, locale } = useTranslation();
  const { artifact, patch } = useCourse(folderId, refreshKey);
  const menu = useDriveMenu();
  const menuButton = useRef<HTMLButtonElement>(null);
  const [confirmed, setConfirmed] = useState<string | null>(null);
  /** How the day editor was opened; null while it is closed. */
  const [editing, setEditing] = useState<'ask' | 'menu' | null>(null);
  const [isBusy, setIsBusy] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);

  const asked = artifact?.confirmFor;
  const confirmSeen = Boolean(asked && (asked === confirmed || wasSeenBefore(folderId, asked)));
  const state = courseRowState(artifact, { confirmSeen });
  const classDate = state?.kind === 'confirm' ? state.classDate : null;
  useEffect(() => {
    if (classDate) markShown(folderId, classDate);
  }, [folderId, classDate]);
  if (!artifact || !state) return null;

  const changeSchedule = async (schedule: ClassSchedule | null): Promise<boolean> => {
    setHasFailed(false);
    setIsBusy(true);
    const changed = await patch({ schedule });
    setIsBusy(false);
    setHasFailed(!changed);
    return changed !== null;
  };
  const closeEditor = (): void => {
    setEditing(null);
    menuButton.current?.focus();
  };
  const saveDays = async (days: number[], time: string): Promise<void> => {
    if (!(await changeSchedule({ days, time, tz: deviceTimeZone(), remindAt: REMIND_AT }))) return;
    trackFeature('course.schedule_set', { variant: editing ?? undefined, n: days.length });
    closeEditor();
    showToast(t('course.daySaved'), { kind: 'success' });
  };
  const stopEmails = async (): Promise<void> => {
    if (!(await changeSchedule(null))) return;
    trackFeature('course.schedule_cleared', { variant: 'menu' });
    showToast(t('course.emailsStopped'), { kind: 'success' });
  };

  const rows: DriveMenuItem[] = [
    {
      id: 'days',
      label: t('course.classDays'),
      icon: <CalendarDays size={16} />,
      onSelect: () => setEditing('menu'),
    },
  ];
  if (artifact.schedule) {
    rows.push({
      id: 'stop',
      label: t('course.stopEmails'),
      icon: <BellOff size={16} />,
      onSelect: () => void stopEmails(),
    });
  }
  const { label, rest } = lessonWords(state);
  const next = nextClassPhrase(artifact, locale)
    ? t('course.nextClass', { when: (locale: string) => nextClassPhrase(artifact, locale) })
    : t('course.next');

  return (
    <section className="nl" aria-label={t('course.next')} aria-busy={isBusy}>
      <div className="nl-line">
        <GraduationCap className="nl-mark" size={36} aria-hidden="true" />
        <p className="nl-words">
          <small>
            {classDate
              ? t('course.confirm', { day: (locale: string) => classDayWord(classDate, locale) })
              : next}
          </small>
          <span dir="auto">
            {label && <b>{label}</b>} {state.kind === 'missing' ? t('course.notMadeYet') : rest}
          </span>
        </p>
        <div className="nl-actions">
          {onMakeLesson && shouldAskSchedule(artifact) && !editing && (
            <Button onClick={() => setEditing('ask')}>
              <CalendarDays size={16} aria-hidden="true" />
              {t('course.askDays')}
            </Button>
          )}
          {state.kind !== 'missing' && (
            <Button look="outline" onClick={() => onOpenLesson(state.lesson)}>
              {t('course.open')}
            </Button>
          )}
          {(classDate || (state.kind === 'missing' && onMakeLesson)) && (
            <Button
              look="outline"
              onClick={() =>
                state.kind === 'missing'
                  ? onMakeLesson?.({ name: label ?? '', prompt: makePromptFor(state, t) })
                  : setConfirmed(classDate)
              }
            >
              {classDate ? t('course.yes') : t('course.make', { lesson: label })}
            </Button>
          )}
          {onMakeLesson && (
            <IconButton
              ref={menuButton}
              label={t('course.more')}
              aria-haspopup="menu"
              onClick={({ currentTarget }) =>
                menu.openAt(rows, { el: currentTarget, align: 'right' }, t('course.more'))
              }
            >
              <Ellipsis size={16} aria-hidden="true" />
            </IconButton>
          )}
        </div>
      </div>
      {editing && (
        <DayEditor schedule={artifact.schedule} isBusy={isBusy} onSave={saveDays} onClose={closeEditor} />
      )}
      {hasFailed && (
        <p className="nl-failed" role="alert">
          {t('course.failed')}
        </p>
      )}
      {menu.node}
    </section>
  );
}

function lessonWords(state: CourseRowState): { label: string | null; rest: string } {
  return state.kind === 'missing'
    ? { label: `${state.keyword} ${state.number}`, rest: '' }
    : splitLessonTitle(state.lesson);
}

interface DayEditorProps {
  schedule?: ClassSchedule | null;
  isBusy: boolean;
  onSave(days: number[], time: string): void;
  onClose(): void;
}

const WEEK = [1, 2, 3, 4, 5, 6, 0];

function DayEditor({ schedule, isBusy, onSave, onClose }: DayEditorProps): ReactNode {
  const { t, locale } = useTranslation();
  const form = useRef<HTMLFormElement>(null);
  const [days, setDays] = useState(schedule?.days ?? []);
  const [time, setTime] = useState(schedule?.time ?? DEFAULT_CLASS_TIME);
  useEffect(() => form.current?.querySelector('button')?.focus(), []);
  const toggle = (day: number): void => setDays(WEEK.filter((each) => days.includes(each) !== (each === day)));
  return (
    <form
      ref={form}
      className="nl-days"
      aria-label={t('course.classDays')}
      onSubmit={(event) => {
        event.preventDefault();
        if (!isBusy) onSave(days, time);
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        event.stopPropagation();
        onClose();
      }}
    >
      <div className="nl-week">
        {WEEK.map((day) => (
          <Button
            key={day}
            look="outline"
            aria-label={weekdayName(day, locale)}
            aria-pressed={days.includes(day)}
            onClick={() => toggle(day)}
          >
            {weekdayName(day, locale, 'short')}
          </Button>
        ))}
      </div>
      <input
        className="ds-field"
        type="time"
        required
        aria-label={t('course.classTime')}
        value={time}
        onChange={({ target }) => setTime(target.value)}
      />
      <Button type="submit" look="primary" busy={isBusy} disabled={days.length === 0}>
        {t('course.saveDays')}
      </Button>
      <IconButton label={t('common.close')} onClick={onClose}>
        <X size={16} aria-hidden="true" />
      </IconButton>
      <p>{t('course.reminder')}</p>
    </form>
  );
}
