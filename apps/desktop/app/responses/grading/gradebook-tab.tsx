// The grade book of the responses screen, with what narrows it and the way to its files.
import { type ReactNode, useMemo, useState } from 'react';
import type { GradebookView } from '#shared/responses/reports.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { SectionDownloads } from '../reports/section-downloads.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import { ColumnChooser } from './column-chooser.tsx';
import { type ColumnPrefs, inPreferredOrder, keepColumnPrefs, readColumnPrefs } from './column-prefs.ts';
import { GradeBook } from './grade-book.tsx';
import { useListPlace } from './list-place.ts';
import { NeedsReviewToggle } from './needs-review-toggle.tsx';
import { useOpenStudent } from './open-student.ts';
import { SearchField } from './search-field.tsx';
import { StudentAttempts } from './student-attempts.tsx';

/**
 * The tab holds what the bar and the table share. The table reports its columns and its number of
 * waiting students upwards through onColumns and onNeedsReviewTotal, and the bar sends search and
 * filter down through the place. While a student is open the list is only hidden, not unmounted,
 * so its search text stays and the name that had the focus is still there to return to.
 */
export function GradebookTab({ reading }: { reading: ResponsesReading }): ReactNode {
  const { t } = useTranslation();
  const [place, setPlace] = useListPlace(reading);
  const [waiting, setWaiting] = useState(0);
  // Empty until the grade book has reported its columns. Until then the download gets no cols at
  // all.
  const [columns, setColumns] = useState<GradebookView['columns']>([]);
  const { student, open, back } = useOpenStudent();
  // Remembers which base the change was made for, so that it can't be applied to the responses of
  // another one.
  const [changed, setChanged] = useState<{ base: string; prefs: ColumnPrefs } | null>(null);
  const kept = useMemo(() => readColumnPrefs(reading.base), [reading.base]);
  // Decided while rendering, so a new base shows its own kept preferences at once, with no effect
  // to reset the state.
  const prefs = changed?.base === reading.base ? changed.prefs : kept;
  // Both steps are needed: the memo isn't read again while the base stays the same, so only the
  // state makes the change visible now.
  const change = (next: ColumnPrefs) => {
    setChanged({ base: reading.base, prefs: next });
    keepColumnPrefs(reading.base, next);
  };

  // Hidden columns stay in this list because the chooser has to offer them. The ids below leave
  // them out: with a, b, c and b hidden, the download gets "a,c".
  const ordered = inPreferredOrder(columns, prefs);
  const shown = ordered.filter(({ id }) => !prefs.hidden.includes(id)).map(({ id }) => id);
  const { conditions } = reading.filters.query;
  return (
    <>
      {student && <StudentAttempts reading={reading} student={student} onBack={back} />}
      <div className="gr-tab" hidden={student !== null}>
        <div className="gr-bar">
          <SearchField onSearch={(search) => setPlace({ search })} />
          <NeedsReviewToggle
            count={waiting}
            on={place.needsReview}
            onToggle={(needsReview) => setPlace({ needsReview })}
          />
          <span className="gr-bar-end">
            {columns.length > 1 && <ColumnChooser columns={ordered} prefs={prefs} onChange={change} />}
            <SectionDownloads
              reading={reading}
              section="gradebook"
              name={t('publish.tab.gradebook')}
              own={{
                sort: place.sort ?? undefined,
                dir: place.dir,
                // A comma alone names none of them; without anything, the file would have them all.
                cols: columns.length > 0 ? shown.join(',') || ',' : undefined,
                gbFilter: conditions.length > 0 ? JSON.stringify(reading.filters.query) : undefined,
              }}
            />
          </span>
        </div>
        <GradeBook
          reading={reading}
          place={place}
          prefs={prefs}
          onPlace={setPlace}
          onOpenStudent={open}
          isPaused={student !== null}
          onNeedsReviewTotal={setWaiting}
          onColumns={setColumns}
        />
      </div>
    </>
  );
}
