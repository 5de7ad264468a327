// Above the answers to a page: the classes that it was given to, with how many of each have answered.

import { Users } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import type { Assignment, StudentProgress } from '#shared/service/classes.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { classifyNetworkError, errText } from '../../core/service/network-error.ts';
import { useStore } from '../../core/store.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { requestGiveToClass } from '../give-to-class.ts';
import { useAssignmentLive } from './assignment-live.ts';
import { givenPages } from './given-pages.ts';
import { groupProgress, liveCounts, shareAnswered } from './progress.ts';
import './class-strip.css';

/**
 * Lists the assignments of a page with live counts, or invites the teacher to give the page to a
 * class when there are none. useAssignments reads the list once for each page and again after a
 * page was given in this window, while each OneAssignment then follows its own entry by itself.
 * The students are asked for only while a row is open, and WhoList sorts them into groups. The
 * buttons for the invitation and the code both send a give-to-class request, told apart by its
 * assignment id.
 */
export interface ResponsesClassStripProps {
  pageId: string | null | undefined;
  /** The person may publish the page, and so give it to a class. */
  canGive: boolean;
  title: string;
  /** The page collects answers. */
  collects: boolean;
}

/**
 * Serves both as the interval of the live read and as the wait before a failed list is read again.
 */
const EVERY_MS = 15_000;
const log = createLogger('GiveToClass');

export function ResponsesClassStrip({ pageId, canGive, title, collects }: ResponsesClassStripProps): ReactNode {
  const { t } = useTranslation();
  const assignments = useAssignments(pageId);
  // Null means not read yet or failed, which is different from an empty list. The invitation must
  // wait for a list that is known to be empty.
  if (!pageId || !assignments) return null;
  if (assignments.length > 0) {
    return (
      <section className="cs-strip" aria-label={t('giveClass.strip.label')} data-testid="class-strip">
        {assignments.map((assignment) => (
          <OneAssignment key={assignment.id} assignment={assignment} pageTitle={title} />
        ))}
      </section>
    );
  }
  if (!canGive || !collects) return null;
  return (
    <section className="cs-strip cs-invite" data-testid="class-strip">
      <Users size={18} aria-hidden="true" />
      <p>{t('giveClass.nextSub')}</p>
      <Button look="outline" onClick={() => requestGiveToClass({ pageId, title, source: 'responses' })}>
        {t('giveClass.cta')}
      </Button>
    </section>
  );
}

export interface OneAssignmentProps {
  assignment: Assignment;
  pageTitle: string;
}

export function OneAssignment({ assignment: first, pageTitle }: OneAssignmentProps): ReactNode {
  const { t, locale } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  // Opening the row turns the reading of students on, closing it turns that off. The entry from
  // the list fills the row until the first live read.
  const live = useAssignmentLive(first.id, { everyMs: EVERY_MS, withProgress: isOpen, initial: first });
  const listId = useId();
  const assignment = live.assignment ?? first;
  const { id, pageId, className, closedAt } = assignment;
  // A closed row goes by the assignment's own counts, since students read while it was open may be
  // out of date by now.
  const counts = liveCounts(assignment, isOpen ? live.progress : null);
  const num = (count: number) => formatNumber(count, locale);
  const answered = t('giveClass.strip.answered', {
    answered: num(counts.answered),
    members: num(counts.members),
  });
  // As long as answers are open, closedAt is empty and the filter drops the third part, so that no
  // separator is left at the end.
  const line = [className, answered, closedAt && t('giveClass.proj.closed')].filter(Boolean).join(' · ');
  // A request that carries an assignment id makes GiveToClassScreen go straight to the projector.
  // The invitation sends none and gets the sheet.
  const showCode = (): void =>
    requestGiveToClass({ assignmentId: id, pageId, title: assignment.title || pageTitle, source: 'responses' });
  return (
    <div className="cs-one">
      <div className="cs-line">
        <p dir="auto">{line}</p>
        <Button aria-expanded={isOpen} aria-controls={listId} onClick={() => setOpen(!isOpen)}>
          {t(isOpen ? 'giveClass.strip.hide' : 'giveClass.strip.who')}
        </Button>
        <Button look="outline" onClick={showCode}>
          {t('giveClass.strip.showCode')}
        </Button>
      </div>
      <div className="cs-bar" aria-hidden="true">
        <span style={{ inlineSize: `${shareAnswered(counts) * 100}%` }} />
      </div>
      <div id={listId}>
        {isOpen && live.progress && (
          <WhoList progress={live.progress} unnamed={assignment.counts.unnamedAnswers} num={num} />
        )}
      </div>
    </div>
  );
}

interface WhoListProps {
  progress: readonly StudentProgress[];
  /**
   * Comes from the counts of the assignment, as these answers belong to no student in progress.
   */
  unnamed: number;
  num(count: number): string;
}

function WhoList({ progress, unnamed, num }: WhoListProps): ReactNode {
  const { t } = useTranslation();
  const { answered, waiting } = groupProgress(progress);
  // Each student is in exactly one group. Of 20 students with 12 answers and 3 more who have
  // opened the page, the groups hold 12, 3 and 5. The keys are also the ends of the translation
  // keys.
  const groups = [
    { key: 'answeredGroup', students: answered },
    { key: 'joinedGroup', students: waiting.filter(({ openedAt }) => openedAt) },
    { key: 'waitingGroup', students: waiting.filter(({ openedAt }) => !openedAt) },
  ];
  return (
    <div className="cs-who">
      {groups.map(
        ({ key, students }) =>
          students.length > 0 && (
            <div key={key}>
              <h4>
                {t(`giveClass.strip.${key}`)} <span>{num(students.length)}</span>
              </h4>
              <ul>
                {students.map(({ position, name }) => (
                  <li key={position} dir="auto">
                    {name}
                  </li>
                ))}
              </ul>
            </div>
          ),
      )}
      {unnamed > 0 && (
        <p>{t(`giveClass.strip.unnamed_${unnamed === 1 ? 'one' : 'other'}`, { count: num(unnamed) })}</p>
      )}
    </div>
  );
}

/** Null until they are read. They are read again when a page has been given to a class. */
function useAssignments(pageId: string | null | undefined): readonly Assignment[] | null {
  const given = useStore(givenPages);
  // The list is kept with the page that it was read for, so that it can't be taken for that of
  // another page.
  const [read, setRead] = useState<{ pageId: string; list: readonly Assignment[] } | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: one more page may be this one.
  useEffect(() => {
    if (!pageId) return;
    let isWanted = true;
    let timer: ReturnType<typeof setTimeout>;
    const look = async (): Promise<void> => {
      try {
        const list = await ask('GET /assignments', {}, { query: { pageId }, silent: true });
        // A reply that isn't a list counts as no assignments.
        if (isWanted) setRead({ pageId, list: Array.isArray(list) ? list : [] });
      } catch (error) {
        const reason = errText(error, 'no reason given').slice(0, 100);
        // Nor is it offered to a class then, which may have it already.
        log.warn('[responses-class] read failed', { page: pageId.slice(0, 8), reason });
        // Only a passing network error is tried again, after 15 seconds. After another error it
        // rests until the page changes or one is given to a class.
        if (isWanted && classifyNetworkError(error).transient) timer = setTimeout(look, EVERY_MS);
      }
    };
    void look();
    // Ends both ways of going on: a reply under way is ignored, and a planned retry is cancelled.
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [pageId, given]);
  // Right after a change of page the state still holds the former list. It counts as not read
  // until the new one is in.
  return read && read.pageId === pageId ? read.list : null;
}
