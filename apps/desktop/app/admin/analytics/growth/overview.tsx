// Whether the product grows, as it happens.
import type { ReactNode } from 'react';
import type { GrowthOverview } from '#shared/service/admin/analytics/growth.ts';
import { windowTotals } from '../../countries/mix.ts';
import { Card, Column, Tile, Tiles } from '../sheet/figures.tsx';
import { fmtInt, plural, roundHalfUp } from '../sheet/numbers.ts';
import { delta, kOfN, rangeLabel } from '../sheet/rates.ts';
import { useLiveFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { type SheetAddress, useSheetAddress } from '../sheet/sheet-address.ts';
import { SheetControls } from '../sheet/sheet-controls.tsx';
import { ConversionGauge } from './conversion-gauge.tsx';
import './growth.css';
import { ActiveAiUsersStat, AiAdoptionRatio, adoptionOf, ViralityRatio } from './ratios.tsx';
import { SignUpsByCountry } from './sign-ups-by-country.tsx';
import { ActionRates, SessionsTrend } from './trends.tsx';

const AGAIN_MS = 10_000;
const MINUTE_MS = 60_000;

/**
 * The address gives the query, and the live answer to it feeds the lede, the cards and the list of
 * countries in the controls.
 */
export function GrowthOverviewSheet(): ReactNode {
  const address = useSheetAddress();
  const figures = useLiveFigures('analytics/growth', address.query, AGAIN_MS);
  // Before the first answer this is the total of an empty list, so the controls can be drawn while
  // the figures are still on their way.
  const countries = windowTotals(figures.answer?.signupsByCountry ?? []);
  const controls = <SheetControls address={address} countries={countries} />;
  return (
    <Sheet question="Is the product growing?" figures={figures} controls={controls} lede={lede}>
      {(answer) => <Cards answer={answer} address={address} />}
    </Sheet>
  );
}

/**
 * One or two sentences, depending on what is known. With no sign-ups it stops at once, as a change
 * or a share would say nothing. Otherwise the change against the period before is told, and the
 * share of AI users follows if there is one.
 */
export function lede({ funnel, signupsBefore, window }: GrowthOverview): string {
  const signUps = funnel.stages.account_creation ?? 0;
  if (signUps === 0) return `Nobody signed up in ${rangeLabel(window.days)}.`;
  const people = `${plural(signUps, 'person', 'people')} signed up in ${rangeLabel(window.days)}`;
  // The dash is read as a signal here: adoptionOf gives it if the cohort is missing, has no
  // signups or has no percentage. Changing that sign in ratios.tsx means changing the test below,
  // or the lede would say "— of them have asked the AI".
  const share = adoptionOf(funnel).value;
  const change = delta(signUps, signupsBefore).text;
  return share === '—'
    ? `${people}: ${change}.`
    : `${people}, ${change}. ${share} of them have asked the AI to make something.`;
}

/**
 * Draws the tiles and cards from one answer. Picking a country in the last card goes to the
 * address, which changes the query and so the figures of the whole sheet.
 */
function Cards({ answer, address }: { answer: GrowthOverview; address: SheetAddress }): ReactNode {
  const { funnel, sessions, actions, conversion, medianVisitMs, signupsByCountry, signupsBefore } = answer;
  // Stays undefined if the stage is missing, where the lede takes 0.
  const signUps = funnel.stages?.account_creation;
  // "Sessions today" is the last entry of `sessions`, so it relies on the rows ending with the
  // current day. A median of null gives a dash, while 0 is a real value and is shown in minutes;
  // 150,000 ms is 2.5 minutes before rounding.
  return (
    <>
      <Tiles>
        <Tile label="Sign-ups" value={fmtInt(signUps)} sub={delta(signUps, signupsBefore).text} />
        <Tile
          label="Sessions today"
          value={fmtInt(sessions.at(-1)?.count)}
          sub="since midnight, UTC"
          accent="var(--ds-good)"
          pulse
        />
        <Tile
          label="Time on site"
          value={medianVisitMs === null ? '—' : `${roundHalfUp(medianVisitMs / MINUTE_MS)} min`}
          sub="half of the visits last longer"
          accent="var(--ds-warn)"
          approx="Best-effort estimate — under-counts true time-on-site (no client heartbeats in v1)"
        />
      </Tiles>
      <Column>
        <Card title="Sessions a day" index={1}>
          <SessionsTrend rows={sessions} />
        </Card>
        <Card title="What people do" index={3} pad={false}>
          <ActionRates rows={actions} />
        </Card>
      </Column>
      <Card title="From a sign-up onwards" index={2}>
        <div className="gr-ratios">
          <ViralityRatio funnel={funnel} />
          <AiAdoptionRatio funnel={funnel} />
          <ActiveAiUsersStat funnel={funnel} />
        </div>
        <ConversionGauge {...conversion} />
        <small>{kOfN(conversion.paid, conversion.accounts)} accounts pay, whenever they began.</small>
      </Card>
      <Card
        title="Where sign-ups come from"
        subtitle="Every country, whichever one is chosen. Pick one to see only that country."
        wide
        index={4}
      >
        <SignUpsByCountry rows={signupsByCountry} onPick={address.pickCountry} />
      </Card>
    </>
  );
}
