// Everything that one student has handed in, read as long as their card is open.
import { type ReactNode, useMemo } from 'react';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import type { OpenStudent } from './open-student.ts';
import { ReadFailed } from './read-failed.tsx';
import { questionKey, rosterIn } from './roster.tsx';
import { StudentReportCard } from './student-report-card.tsx';
import { useStudentList } from './use-student-list.ts';

export interface StudentAttemptsProps {
  reading: ResponsesReading;
  student: OpenStudent;
  onBack(): void;
}

const MOST_ATTEMPTS = 200;

export function StudentAttempts({ reading, student, onBack }: StudentAttemptsProps): ReactNode {
  const { facts, base, analytics, reload, filters } = reading;
  const { answer, failure, again } = useStudentList(reading, {
    tag: 'roster',
    route: 'GET /assessment/roster',
    own: { includeTest: filters.includeTest, limit: MOST_ATTEMPTS, person: student.key },
    read: rosterIn,
    // A single pending answer in any attempt asks for another look after three seconds; with none
    // left pending, no further look is asked for.
    isWaiting: ({ rows }) =>
      rows.some(({ perQuestion }) => perQuestion.some(({ gradingStatus }) => gradingStatus === 'pending')),
  });
  const questions = analytics?.assessment?.questions;
  // The card looks a question up by the JSON text of [datasetId, questionId], so questionKey has
  // to yield that same text. Before the analytics are there the map is empty, and the card makes
  // do with what the answer itself says.
  const questionsById = useMemo(
    () => new Map(questions?.map((question) => [questionKey(question), question])),
    [questions],
  );
  // Until the first list arrives the card stands with the name and no attempts, so the way back is
  // there from the start.
  const person = { name: student.name, attempts: answer?.rows ?? [] };
  return (
    <>
      {failure && <ReadFailed onRetry={again} />}
      {!answer && !failure && <Skeleton h={320} r={10} />}
      <StudentReportCard
        person={person}
        questionsById={questionsById}
        onBack={onBack}
        grading={{
          actionsBase: base,
          // Decided for each attempt, by the edit permission on the form with its dataset:
          // attempts of one student may belong to different forms.
          canGrade: ({ datasetId }) =>
            facts.forms.some((form) => form.datasetId === datasetId && form.permissions.edit),
          onSaved: reload,
        }}
      />
    </>
  );
}
