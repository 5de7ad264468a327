// Whether the answers that pages collect lead to something.
import type { ReactNode } from 'react';
import type { ResponsesLadder } from '#shared/service/admin/analytics/responses-ladder.ts';
import { fmtExact } from '../../charts/numbers.ts';
import { TrackRows } from '../../charts/track-rows.tsx';
import { Card, Tiles } from '../sheet/figures.tsx';
import { plural } from '../sheet/numbers.ts';
import { ChosenCountry, RangeControls } from '../sheet/range-controls.tsx';
import { rangeLabel } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { EventTile } from './event-tile.tsx';
import { ladderRows } from './ladder-rows.ts';
import './responses-ladder.css';

/**
 * Words for the events that come with the answer, in the tiles above the ladder.
 */
const EVENT_WORDS: Readonly<Record<string, { label: string; sub: string }>> = {
  pages: { label: 'Pages', sub: 'have collected an answer' },
  tests: { label: 'Tries', sub: 'answers that owners gave themselves' },
  signed_in: { label: 'Signed in', sub: 'answers by people with an account' },
  taken_along: { label: 'Taken along', sub: 'answers saved as a file' },
};

/**
 * The address feeds both the query and the controls. The figures are read with useFigures, without
 * an interval as the live sheets pass it. From one answer, `events` become tiles and `rungs`
 * become the rows of the ladder.
 */
export function SysAdminResponsesData(): ReactNode {
  const address = useSheetAddress();
  const figures = useFigures('analytics/responses-ladder', address.query);
  const controls = (
    <>
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  // The row limit is the number of rungs, so that the chart shows the whole ladder: a cut would
  // hide the step that the next one is compared with.
  return (
    <Sheet question="Do answers lead to something?" figures={figures} controls={controls} lede={lede}>
      {({ rungs, events }) => (
        <>
          <div className="rl-tiles">
            <Tiles>
              {events.map(({ key, count, since }) => {
                // Checks for an own key, so that an event named like something every object
                // inherits isn't mistaken for a known one. An unknown event still gets a tile,
                // under its key and without a second line.
                const words = Object.hasOwn(EVENT_WORDS, key) ? EVENT_WORDS[key]! : { label: key, sub: '' };
                // A `since` of null makes the tile say that nothing is measured yet, whatever
                // `count` is.
                return <EventTile key={key} {...words} value={count} since={since} />;
              })}
            </Tiles>
          </div>
          <Card
            title="From an answer to what is done about it"
            subtitle="Each step counts what has happened in the range, also about answers from before."
            index={1}
            wide
          >
            <TrackRows
              rows={ladderRows(rungs)}
              limit={rungs.length}
              emptyHint="Nothing is measured yet."
              labelWidth={136}
              format={fmtExact}
            />
          </Card>
          <small>Answers count by whose page they came to; tries by its owner are left out of the steps.</small>
        </>
      )}
    </Sheet>
  );
}

/**
 * Tells the ladder in one sentence by its `submitted` and `acted` rungs; the ones between are left
 * to the chart. `window` is the range from the answer, not the browser's global.
 */
export function lede({ rungs, window }: ResponsesLadder): string {
  // Looks up by key, not by position, so the order of the rungs doesn't matter here. A rung that
  // is absent counts as 0 and reads the same as one that never happened.
  const countOf = (key: string): number => rungs.find((rung) => rung.key === key)?.count ?? 0;
  const range = rangeLabel(window.days);
  // Ends here even when owners acted on answers from before the range, which the ladder itself
  // still shows.
  if (countOf('submitted') === 0) return `No page collected an answer in ${range}.`;
  const sent = `Pages collected ${plural(countOf('submitted'), 'answer', 'answers')} in ${range}`;
  return `${sent}, and the pages’ owners acted on answers ${plural(countOf('acted'), 'time', 'times')}.`;
}
