// What becomes of those who look at the public feed.
import type { ReactNode } from 'react';
import type { FeedFunnel } from '#shared/service/admin/analytics/feed-funnel.ts';
import { Card } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { plural } from '../sheet/numbers.ts';
import { ChosenCountry, RangeControls } from '../sheet/range-controls.tsx';
import { rangeLabel, rate } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { type SheetAddress, useSheetAddress } from '../sheet/sheet-address.ts';
import { StepFunnel } from '../sheet/step-funnel.tsx';
import { Campaigns } from './campaigns.tsx';
import './feed-funnel.css';
import { Box, CampaignCoverageNote, PatternCard } from './notes.tsx';
import { MiniSeg } from './segments.tsx';
import { when } from './when.ts';
import { DEVICES, languageName, SOURCES } from './words.ts';

/** Shares of fewer visitors change with each of them. */
const MIN_BASE = 30;
/** On most days somebody comes. */
const QUIET_MS = 2 * 86_400_000;

/**
 * One address drives it all: its query decides what is fetched, the controls change it, and the
 * cards get it to mark and pick a country.
 */
export function SysAdminFeedFunnel(): ReactNode {
  const address = useSheetAddress();
  const figures = useFigures('analytics/feed-funnel', address.query);
  const controls = (
    <>
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  return (
    <Sheet question="Does the public feed bring people?" figures={figures} controls={controls} lede={lede}>
      {(answer) => <Cards answer={answer} address={address} />}
    </Sheet>
  );
}

/**
 * The days are taken from the answer and not from the address, so the sentence speaks of the range
 * that its figures cover.
 */
export function lede({ totals, window }: FeedFunnel): string {
  const { landings, runs, signups } = totals;
  const range = rangeLabel(window.days);
  // Leaves early, so the shares below have a base above zero.
  if (landings === 0) return `Nobody has come to the feed by a campaign in ${range}.`;
  // Both shares are of the landings. Sign-ups aren't a part of those who made something, so the
  // two may overlap and don't add up.
  return `${plural(landings, 'visitor', 'visitors')} came to the feed in ${range}: ${rate(runs, landings).pct} made something, ${rate(signups, landings).pct} signed up.`;
}

/**
 * Lays out one answer from warnings to details. The warning about few visitors needs 1 to 29
 * landings: at 0 the funnel says so itself, at 30 shares are taken to hold. It can stand together
 * with the one about a quiet feed.
 */
function Cards({ answer, address }: { answer: FeedFunnel; address: SheetAddress }): ReactNode {
  const { totals, patterns, coverage, campaigns, segments, window } = answer;
  // These are the steps of the funnel as they are, without a cap. More may sign up than have made
  // something, which is why that step has a divider.
  const { landings, runs, signups } = totals;
  // Finds the newest time by comparing text, which works as long as all times are written in the
  // same form with the year first. Campaigns without a time are skipped; if none has one, the
  // result stays empty and no warning is shown.
  const last = campaigns.reduce((newest, { lastAt }) => (lastAt && lastAt > newest ? lastAt : newest), '');
  // Not asked while a country is chosen, as a single country can well be silent for days. A last
  // visitor 3 days ago brings up the warning, one of yesterday doesn't. A time that can't be
  // parsed becomes NaN, for which the comparison is false, so there is no warning either.
  const isQuiet = last !== '' && !address.country && Date.now() - Date.parse(last) > QUIET_MS;
  return (
    <>
      {isQuiet && <Box tone="bad">The last visitor came {when(last)}. Does a campaign still run?</Box>}
      {landings > 0 && landings < MIN_BASE && (
        <Box tone="warn">Only {plural(landings, 'visitor', 'visitors')}: too few for shares to say much.</Box>
      )}
      {patterns.length > 0 && (
        <ul className="ff-patterns" aria-label="What the figures show">
          {patterns.map((pattern) => (
            <PatternCard key={pattern.kind} {...pattern} />
          ))}
        </ul>
      )}
      <Card title="From landing to an account" index={1}>
        <StepFunnel
          unit="visitors"
          empty="Nobody has landed in this range."
          steps={[
            { key: 'landed', label: 'Landed on the feed', value: landings },
            { key: 'made', label: 'Made something', value: runs },
            { key: 'signed', label: 'Signed up', value: signups, divider: 'With or without it' },
          ]}
        />
      </Card>
      <Card title="Who they are" index={2}>
        <div className="ff-segments">
          <MiniSeg title="Device" rows={named(segments.device, (key) => labelFor(DEVICES, key))} />
          <MiniSeg title="Came from" rows={named(segments.source, (key) => labelFor(SOURCES, key))} />
          <MiniSeg title="Language" rows={named(segments.language, languageName)} />
        </div>
      </Card>
      <Card
        title="By campaign"
        subtitle="Open one to see its countries, and pick one of these to see only that country."
        pad={false}
        wide
        index={3}
      >
        <Campaigns campaigns={campaigns} country={address.country} onPick={address.pickCountry} />
      </Card>
      <CampaignCoverageNote coverage={coverage} days={window.days} />
      <small>Visitors count whether or not they have an account; bots and tests never do.</small>
    </>
  );
}

/**
 * Puts the words in place of the codes, so what MiniSeg gets as a key is the name already. The
 * type is that of the devices, but sources and languages pass through here too and need rows of
 * the same shape. Order and counts stay as they are.
 */
const named = (rows: FeedFunnel['segments']['device'], nameOf: (key: string) => string) =>
  rows.map(({ key, sessions }) => ({ key: nameOf(key), sessions }));
