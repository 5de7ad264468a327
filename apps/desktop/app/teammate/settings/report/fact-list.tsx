/*
 * Lists the facts still going with the report and lets the person take each out. The facts
 * themselves are never changed: a button adds its key to `form.removed`, and the list is worked
 * out anew from both.
 */
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { ReportFacts } from '../../model/stores/report-facts.ts';
import { factWords } from './report-facts.ts';
import { factsLeft } from './report-payload.ts';
import type { useReport } from './use-report.ts';

/** The facts that go along, each with a button that takes it out. */
export function FactList({ report }: { report: ReturnType<typeof useReport> }): ReactNode {
  const { t } = useTranslation();
  const { facts, form, change } = report;
  // The payload uses the same `factsLeft`, so what is listed here is what gets sent. With os and
  // tier known and tier removed, os alone is left.
  const left = Object.keys(factsLeft(facts, form.removed)) as (keyof ReportFacts)[];
  if (left.length === 0) return null;
  return (
    <div>
      <p className="trp-facts-line">{t('teammate.w3.report.facts')}</p>
      <ul className="trp-facts">
        {left.map((key) => {
          // The same words stand in the list and in the button's label, so a screen reader says
          // which fact goes.
          const words = factWords(key, facts, t);
          return (
            <li key={key}>
              <bdi>{words}</bdi>
              <IconButton
                label={t('teammate.w3.report.leaveOut', { fact: words })}
                onClick={() => change({ removed: [...form.removed, key] })}
              >
                <X size={14} aria-hidden="true" />
              </IconButton>
            </li>
          );
        })}
      </ul>
    </div>
  );
}
