// What one video explainer costs, by whose AI has written it, how long it is and who speaks.
import type { ReactNode } from 'react';
import type { ExplainerCost, ExplainerStats } from '#shared/service/admin/analytics/explainers.ts';
import { VIDEO_LENGTH_QID, VIDEO_QUESTIONS, VIDEO_VOICE_QID } from '#shared/service/video-questions.ts';
import { SortHead } from '../../../core/kit/table/sort-head.tsx';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { VendorPill } from '../../kit/vendor-pill.tsx';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { Card, Column } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt, fmtUsd } from '../sheet/numbers.ts';
import { EXPLAINER_SORTS, type ExplainerSort, type UnitCostRow, unitCostRows } from './explainer-figures.ts';

/**
 * Built from the list that the columns come from, so each column can be sorted by and be kept in
 * the address.
 */
const sortCodec = enumCodec(EXPLAINER_SORTS, 'finished');

/**
 * Heads and cells both run through EXPLAINER_SORTS and look up their text here, so a column can't
 * get the label of another. A new way to sort fails to compile until it has an entry.
 */
const COLUMNS: Record<ExplainerSort, { label: string; text(row: UnitCostRow): string }> = {
  finished: { label: 'Finished', text: ({ finished }) => fmtInt(finished) },
  each: { label: 'One costs', text: ({ eachUsd }) => fmtUsd(eachUsd) },
  cost: { label: 'Cost', text: ({ costUsd }) => fmtUsd(costUsd) },
};

/**
 * Worked out once, as the module loads. labelsOf stands at the end of the file, but a function
 * declaration can be called before its place; as a const arrow it would throw here.
 */
const LENGTH_LABEL = labelsOf(VIDEO_LENGTH_QID);
const VOICE_LABEL = labelsOf(VIDEO_VOICE_QID);

/** All stand in the same order. */
export function UnitCosts({ engine, length, voice }: ExplainerStats['unitCost']): ReactNode {
  // The three cards split the explainers in different ways, so their rows are not to be added up
  // across cards. A length or voice without a label gets a dash.
  return (
    <>
      <Column>
        <CostCard
          what="Engine"
          about="The one that wrote it to its end."
          costs={engine}
          index={1}
          nameOf={(key) => <VendorPill vendor={key} />}
        />
        <CostCard what="Voice" costs={voice} index={2} nameOf={(key) => labelFor(VOICE_LABEL, key) || '—'} />
      </Column>
      <CostCard what="Length" costs={length} index={3} nameOf={(key) => labelFor(LENGTH_LABEL, key) || '—'} />
    </>
  );
}

/**
 * One card is one way to tell explainers apart. Its rows may be empty.
 */
interface CostCardProps {
  /** What they are told apart by. */
  what: string;
  about?: string;
  costs: readonly ExplainerCost[];
  index: number;
  /**
   * Gives what stands at the head of a row: a pill for an engine, words for the others.
   */
  nameOf(key: string): ReactNode;
}

/**
 * The name serves twice: in lower case in the title ("By engine") and as it is above the first
 * column. With no costs there is a line of text instead of a table with bare heads.
 */
function CostCard({ what, about, costs, index, nameOf }: CostCardProps): ReactNode {
  // All cards read and write the same key of the address, which is what keeps them in one order: a
  // press on a head in one sorts the others too. There is only the order from high to low, so a
  // second press on the same head changes nothing.
  const [sort, setSort] = useUrlState('sort', sortCodec);
  return (
    <Card title={`By ${what.toLowerCase()}`} subtitle={about} pad={false} index={index}>
      {costs.length === 0 && <p className="sh-empty">Nothing in this range.</p>}
      {costs.length > 0 && (
        <TableScroll>
          <table className="ds-table">
            <thead>
              <tr>
                <th scope="col">{what}</th>
                {EXPLAINER_SORTS.map((key) => (
                  <SortHead
                    key={key}
                    label={COLUMNS[key].label}
                    sorted={key === sort ? 'desc' : null}
                    isNumeric
                    onSort={() => setSort(key)}
                  />
                ))}
              </tr>
            </thead>
            <tbody>
              {unitCostRows(costs, sort).map((row) => (
                <tr key={row.key}>
                  <th scope="row">{nameOf(row.key)}</th>
                  {EXPLAINER_SORTS.map((key) => (
                    <td key={key} data-numeric>
                      {COLUMNS[key].text(row)}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </TableScroll>
      )}
    </Card>
  );
}

/** In the words of the question in which it was chosen. */
function labelsOf(questionId: string): Record<string, string> {
  // A question that isn't found, or has no options, gives an empty map instead of throwing, which
  // matters as this runs while the module loads.
  const { options = [] } = VIDEO_QUESTIONS.find(({ id }) => id === questionId) ?? {};
  return Object.fromEntries(options.map(({ id, label }) => [id, label]));
}
