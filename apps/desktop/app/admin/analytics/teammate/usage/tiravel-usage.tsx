// How the teammate is found, set up and used.
import type { ReactNode } from 'react';
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { TEAMMATE_PRODUCT } from '../../../../core/words/translate.ts';
import { idCodec, useUrlState } from '../../../requests/url-state.ts';
import { Card, Column, Tile, Tiles } from '../../sheet/figures.tsx';
import { fmtInt, plural } from '../../sheet/numbers.ts';
import { ChosenCountry, RangeControl } from '../../sheet/range-controls.tsx';
import { pct, rangeLabel, rate } from '../../sheet/rates.ts';
import { useFigures } from '../../sheet/read-figures.ts';
import { ShareBar } from '../../sheet/share-bar.tsx';
import { Sheet } from '../../sheet/sheet.tsx';
import { type SheetAddress, useSheetAddress } from '../../sheet/sheet-address.ts';
import { Devices, Versions } from './computers-tables.tsx';
import { HiddenLine } from './hidden-line.tsx';
import { dropLine, pathRows, setupRows } from './path-rows.ts';
import { filterPeopleLine, notCollectedLine } from './places.ts';
import { Retention } from './retention.tsx';
import { change, duration } from './spans.ts';
import { Steps } from './step.tsx';
import { TiravelPlaces } from './tiravel-places.tsx';
import './usage.css';
import { outcomeSegments } from './weekly.ts';

export function SysAdminTiravelUsage(): ReactNode {
  const address = useSheetAddress();
  const figures = useFigures('analytics/teammate-usage', address.query);
  const controls = (
    <>
      <RangeControl {...address} />
      <ChosenCountry {...address} />
    </>
  );
  return (
    <Sheet
      question={`Who uses ${TEAMMATE_PRODUCT.name}, and for what?`}
      figures={figures}
      controls={controls}
      lede={lede}
    >
      {(answer) => <Cards answer={answer} address={address} />}
    </Sheet>
  );
}

export function lede({ headline, activation, window }: TeammateUsage): string {
  const started = headline.started.now;
  const users = headline.active7d === 0 ? 'Nobody' : plural(headline.active7d, 'person', 'people');
  const using = `${users} used ${TEAMMATE_PRODUCT.name} in the last 7 days.`;
  if (started === 0) return `${using} Nobody began with it in ${rangeLabel(window.days)}.`;
  const right = activation.steps.at(-1)?.people ?? 0;
  return `${using} ${plural(started, 'person', 'people')} began with it in ${rangeLabel(window.days)}, and ${pct(rate(right, started).value)} of them got the right file.`;
}

function Cards({ answer, address }: { answer: TeammateUsage; address: SheetAddress }): ReactNode {
  const [sort, setSort] = useUrlState('sort', idCodec);
  const { headline, places, hidden, setup, window, people } = answer;
  const { visits, people: path } = pathRows(answer);
  const changed = ({ now, before }: { now: number; before: number }) => change(now, before, window.days).text;
  const notCollected = notCollectedLine(answer);
  return (
    <>
      <Tiles>
        <Tile label="Visitors" value={fmtInt(headline.visitors.now)} sub={changed(headline.visitors)} />
        <Tile label="Started" value={fmtInt(headline.started.now)} sub={changed(headline.started)} />
        <Tile label="In use" value={fmtInt(headline.active7d)} sub="people in the last 7 days" />
        <Tile
          label="To the right file"
          value={duration(headline.minutesToFile)}
          sub="half of those who get it"
        />
      </Tiles>
      <HiddenLine hidden={hidden} mode={people} onMode={address.setPeople} />
      <Card title="From a visit to the right file" subtitle={dropLine(answer)} index={1}>
        <h3 className="tu-heading">Visits</h3>
        <Steps rows={visits} />
        <h3 className="tu-heading">People</h3>
        <Steps rows={path} />
        {notCollected && <small>{notCollected}</small>}
      </Card>
      <Column>
        <Card title="Setting up a computer" index={2}>
          <Steps rows={setupRows(setup)} />
        </Card>
        <Card title="What became of asks" index={3}>
          <ShareBar
            label="What became of asks"
            parts={outcomeSegments(answer)}
            empty="Nobody has asked in this range."
          />
        </Card>
        <Devices answer={answer} />
      </Column>
      <Card title="Places" subtitle={filterPeopleLine(places)} pad={false} wide index={4}>
        <TiravelPlaces
          places={places}
          country={address.country}
          sort={sort}
          onSort={setSort}
          onPick={address.pickCountry}
        />
      </Card>
      <Retention answer={answer}>
        <Versions answer={answer} />
      </Retention>
    </>
  );
}
