// What narrows the answers on every tab: the form, the time, test answers and conditions.
import { CalendarDays, FlaskConical, ListChecks } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { DATE_PRESETS } from '../filters/date-presets.ts';
import { type FilterField, fieldsOf } from '../filters/fields.ts';
import { QueryChipFilter } from '../filters/query-chip-filter.tsx';
import type { ResponsesReading } from './reading.ts';

/**
 * Each control hands `changeFilters` just the field it changed, so one choice can't overwrite
 * another.
 */
interface FilterBarProps {
  reading: ResponsesReading;
  /** A column of the table whose filter was pressed. */
  begun: { field: FilterField } | null;
}

/**
 * The bar keeps no filter values of its own: what is shown comes from `filters`, and a choice goes
 * back through `changeFilters`. All forms together are null in the filters but an empty string in
 * the select, so the value is turned one way on showing and the other on choosing. With a single
 * form there is nothing to choose, and local answers have no switch for test answers.
 */
export function FilterBar({ reading, begun }: FilterBarProps): ReactNode {
  const { t } = useTranslation();
  const { facts, filters, changeFilters, columns, analytics } = reading;
  // A ref, because it is written while rendering, where setting state would render again.
  const known = useRef<FilterField[]>([]);
  // The last list that wasn't empty goes in again and is kept when the new one is empty. The
  // conditions below are given `known.current`, so they keep their fields while neither columns
  // nor analytics yield any; the ref must be set before the markup is built.
  const fields = fieldsOf(columns, analytics?.fields ?? [], known.current, t);
  if (fields.length > 0) known.current = fields;
  return (
    <div className="resp-filters">
      {facts.forms.length > 1 && (
        <label className="ds-choice">
          <ListChecks size={15} aria-hidden="true" />
          <select
            aria-label={t('answers.form')}
            data-testid="responses-form"
            value={filters.formId ?? ''}
            onChange={({ target }) => changeFilters({ formId: target.value || null })}
          >
            <option value="">{t('answers.allForms')}</option>
            {facts.forms.map(({ formId, name, count }) => (
              <option key={formId} value={formId}>
                {name} ({count})
              </option>
            ))}
          </select>
        </label>
      )}
      <label className="ds-choice">
        <CalendarDays size={15} aria-hidden="true" />
        <select
          aria-label={t('answers.dates')}
          data-testid="responses-dates"
          value={filters.dates}
          onChange={({ target }) => changeFilters({ dates: target.value })}
        >
          {DATE_PRESETS.map((preset) => (
            <option key={preset} value={preset}>
              {t(`answers.dates.${preset}`)}
            </option>
          ))}
        </select>
      </label>
      {!facts.isLocal && (
        <Chip
          isChosen={filters.includeTest}
          title={t('answers.testsTip')}
          data-testid="responses-tests"
          onClick={() => changeFilters({ includeTest: !filters.includeTest })}
        >
          <FlaskConical size={14} aria-hidden="true" /> {t('answers.tests')}
        </Chip>
      )}
      <QueryChipFilter
        query={filters.query}
        onChange={(query) => changeFilters({ query })}
        fields={known.current}
        begun={begun}
      />
    </div>
  );
}
