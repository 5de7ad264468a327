// The cards of the teammate's funnel.
import type { ReactNode } from 'react';
import type { TeammateFunnel } from '#shared/service/admin/analytics/teammate-funnel.ts';
import { Card, Stat, Tiles } from '../../sheet/figures.tsx';
import { labelFor } from '../../sheet/labels.ts';
import { fmtInt } from '../../sheet/numbers.ts';
import { kOfN, pct, rangeLabel } from '../../sheet/rates.ts';
import { StepRows, Tag } from '../../sheet/step-rows.tsx';
import { compareMessages } from './compare-messages.ts';
import './funnel.css';
import { stepRows } from './step-rows.ts';

interface PanelProps {
  answer: TeammateFunnel;
}

export function Funnel({ answer }: PanelProps): ReactNode {
  // The figure stands apart as `value`, so it is cut from the start of the first caption: “1,000
  // signed up” becomes “signed up”. Later captions begin with a percentage, where a % follows the
  // number, so nothing in them matches. Both sides have to format the number with fmtInt for this
  // to work. An entry of `lines` is null or false when a step has nothing to say there.
  const rows = stepRows(answer).map(({ key, label, people, width, isBiggest, outside, ...row }) => ({
    key,
    label: isBiggest ? (
      <>
        {label} <Tag>Biggest drop</Tag>
      </>
    ) : (
      label
    ),
    value: fmtInt(people),
    // The first one begins with the figure itself.
    caption: row.share.replace(`${fmtInt(people)} `, ''),
    filled: width,
    lines: [row.drop, row.pending, outside > 0 && `+${fmtInt(outside)} got here without the step before`],
  }));
  return (
    <Card
      title="The funnel"
      subtitle="Each step counts the people who also made every step before it. Week 2 is judged only for people whose second week is over."
      index={1}
    >
      <StepRows rows={rows} />
    </Card>
  );
}

/**
 * Reports and the people behind them are separate figures, because one person can report several
 * files.
 */
export function Wrong({ answer: { wrong, window } }: PanelProps): ReactNode {
  return (
    <Card
      title="Wrong-file reports"
      subtitle={'"That was wrong" on a sent file, or an automatic send taken back, by the person who sent it.'}
      index={2}
    >
      <Tiles>
        <Stat value={fmtInt(wrong.reports)} label={`files reported wrong in ${rangeLabel(window.days)}`} />
        <Stat value={fmtInt(wrong.reporters)} label="people reported one" />
        <Stat value={pct(wrong.rate)} label="of this cohort's answers" />
      </Tiles>
    </Card>
  );
}

/**
 * The verdict comes whole from compareMessages, and this card just shows it. With one message
 * there is a single arm above the sentence, and with none the sentence stands alone.
 */
export function Messages({ answer: { byMessage, campaign } }: PanelProps): ReactNode {
  const { call, text, a, b } = compareMessages(byMessage);
  const isDecided = call === 'a' || call === 'b';
  // a is filled before b, so testing a is enough to decide whether there are arms to show, and b
  // is tested again in the loop. A tie or an early call marks neither. For an arm that hasn't won,
  // data-winner becomes undefined so that React leaves the attribute out; with false it would be
  // written as “false”.
  const arms = [
    { arm: a, isWinner: call === 'a' },
    { arm: b, isWinner: call === 'b' },
  ];
  return (
    <Card
      title="Message A vs B"
      subtitle={`The two ad messages with the most sign-ups${campaign ? ' in this campaign' : ''} (the landing link's message tag), compared on who got the right file.`}
      index={3}
    >
      {a && (
        <div className="tf-arms">
          {arms.map(
            ({ arm, isWinner }) =>
              arm && (
                <div key={arm.label} data-winner={isWinner || undefined}>
                  <b>
                    {arm.label} {isWinner && <Tag>Winner</Tag>}
                  </b>
                  <strong>{pct(arm.rightRate)}</strong>
                  <small>got the right file · {kOfN(arm.steps.answered_right, arm.signedUp)} sign-ups</small>
                </div>
              ),
          )}
        </div>
      )}
      <p className="tf-verdict">{isDecided ? <b>{text}</b> : text}</p>
    </Card>
  );
}

export function Surfaces({ answer: { signups } }: PanelProps): ReactNode {
  // New accounts are part of the total, so the rest already had one: 12 sign-ups with 9 new
  // accounts leave 3.
  const { total, newAccounts, surfaces } = signups;
  return (
    <Card title="How they signed up" index={4}>
      <p className="tf-facts">
        <span>{surfaceLine(surfaces)}</span>
        <span>
          <b>{fmtInt(newAccounts)}</b> new accounts · <b>{fmtInt(total - newAccounts)}</b> who already had one
        </span>
      </p>
    </Card>
  );
}

/**
 * The words follow a percentage and have to read on from it. The keys come from the answer as
 * plain strings, which is why they are looked up through labelFor.
 */
const SURFACE_LABEL = { page: 'on its page', app: 'in the app', phone: 'on a phone' };

/** "66% on its page, 21% in the app, 13% on a phone." */
export function surfaceLine(surfaces: Readonly<Record<string, number>>): string {
  // The largest share is named first, whatever order the answer has.
  const rows = Object.entries(surfaces).sort(([, a], [, b]) => b - a);
  const total = rows.reduce((sum, [, count]) => sum + count, 0);
  // Has to come before the shares, which divide by the total. It covers an empty record as well as
  // one where each count is 0.
  if (total === 0) return 'Nobody signed up in this range.';
  // Each share is rounded by itself, so they need not add up to 100: three equal counts read 33%
  // each.
  const parts = rows.map(([key, count]) => `${pct(count / total)} ${labelFor(SURFACE_LABEL, key)}`);
  return `${parts.join(', ')}.`;
}
