// Whether people read the mails that the service sends by itself, and come back by them.
import type { ReactNode } from 'react';
import { type LifecycleStats, WINBACK } from '#shared/service/admin/analytics/lifecycle-email.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { Card, Kpi, Tiles } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { plural } from '../sheet/numbers.ts';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { kOfN, rangeLabel } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { WindowControl } from '../sheet/window-control.tsx';
import { ago, num, rate } from './formats.ts';
import './lifecycle-email.css';
import { useWinback } from './use-winback.ts';
import { SysAdminVyrWinback } from './winback.tsx';

/**
 * The last key is the shared constant itself, so the label stays with the campaign if its key
 * changes. The others are written out and have to match the keys that the service sends.
 */
const MAIL_LABEL = {
  welcome: 'Welcome',
  first_page: 'Your first page',
  share_it: 'Show it to others',
  ideas: 'Ideas for the next page',
  monthly: 'News of the month',
  [WINBACK]: 'Meet the new Vyr Mode',
};

/**
 * Brings together two sources: the figures, which depend on the chosen range, and the campaign,
 * which doesn't. The top sentence, the totals and the table are all worked out from the one answer
 * with the figures, so they can't disagree about the range.
 */
export function SysAdminLifecycleEmail(): ReactNode {
  const { days, setDays } = useSheetAddress();
  const campaign = useWinback();
  const figures = useFigures('analytics/lifecycle-email', `days=${days}`);
  // Reloads the figures and the campaign together. It takes the place of the figures' own again
  // only because it comes after the spread in the object given to the sheet.
  const again = () => Promise.all([figures.again(), campaign.again()]);
  return (
    <Sheet
      question="Do people read our emails?"
      figures={{ ...figures, again }}
      controls={<WindowControl days={days} setDays={setDays} />}
      lede={lede}
    >
      {(answer) => (
        <>
          <Totals {...answer} />
          <Card title="Each email" index={1} pad={false} wide>
            <Mails {...answer} />
          </Card>
          <SysAdminVyrWinback campaign={campaign} />
          <small>
            <PeopleNote people="real" /> An email counts in the range in which it was sent. Those of the last
            two days may still be opened.
          </small>
        </>
      )}
    </Sheet>
  );
}

type Mail = LifecycleStats['mails'][number];
/**
 * The fields that may be added up over the mails. How many people came back is not among them: the
 * service gives that number by itself, and the sentence at the top uses it as it is.
 */
type Count = 'sent' | 'opened' | 'clicked';
/**
 * Picks the field by its name while taking each mail apart. No mails give 0.
 */
const sumOf = (mails: readonly Mail[], of: Count): number => mails.reduce((sum, { [of]: n }) => sum + n, 0);
/**
 * Nothing sent means no share, so the text is a dash: 3 of 8 is "37.5%", 0 of 0 is "—".
 */
const shareOf = (part: number, whole: number): string => rate(whole > 0 ? part / whole : null);

/**
 * The sentence at the top of the sheet, made from sums over all the mails.
 */
export function lede({ mails, peopleBack, window }: LifecycleStats): string {
  const [sent, opened] = [sumOf(mails, 'sent'), sumOf(mails, 'opened')];
  // Without this, a range with no mails would be told as a dash of 0 emails. It looks at the sum,
  // so it also holds when mails are listed but none was sent.
  if (sent === 0) return `No email was sent in ${rangeLabel(window.days)}.`;
  const back = `${plural(peopleBack, 'person', 'people')} came back by one`;
  return `${shareOf(opened, sent)} of the ${plural(sent, 'email', 'emails')} sent in ${rangeLabel(window.days)} were opened, and ${back}.`;
}

/**
 * The shares are of all emails sent, not a mean of each mail's share: 20 of 30 and 20 of 50 opened
 * make 40 of 80, which is 50%, though the two shares alone would average about 53%.
 */
function Totals({ mails, unsubscribed }: LifecycleStats): ReactNode {
  const sent = sumOf(mails, 'sent');
  // Opened and followed are summed from the mails; the unsubscribed come as one number for the
  // whole answer. All three are measured against the same number sent.
  const shares = [
    { label: 'Opened', count: sumOf(mails, 'opened') },
    { label: 'Followed a link', count: sumOf(mails, 'clicked') },
    { label: 'Unsubscribed', count: unsubscribed },
  ];
  return (
    <Tiles>
      <Kpi label="Sent" value={num(sent)} sub="emails" />
      {shares.map(({ label, count }) => (
        <Kpi key={label} label={label} value={shareOf(count, sent)} sub={kOfN(count, sent)} />
      ))}
    </Tiles>
  );
}

/**
 * The three counts of a row are laid out in the order in which they are written in the object, so
 * that order has to match the headings "Opened", "Followed a link" and "Came back". Here each
 * share is of that one mail's own number sent.
 */
function Mails({ mails }: Pick<LifecycleStats, 'mails'>): ReactNode {
  // Only an empty list ends here. A mail that is listed with none sent keeps its row, with dashes
  // for its shares.
  if (mails.length === 0) return <p className="sh-empty">No email was sent in this range.</p>;
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">Email</th>
            {['Sent', 'Opened', 'Followed a link', 'Came back', 'Last sent'].map((name) => (
              <th key={name} scope="col" data-numeric>
                {name}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {mails.map(({ key, sent, opened, clicked, returned, lastAt }) => (
            <tr key={key}>
              <th scope="row">{labelFor(MAIL_LABEL, key)}</th>
              <td data-numeric>{num(sent)}</td>
              {Object.entries({ opened, clicked, returned }).map(([name, count]) => (
                <td key={name} data-numeric>
                  {shareOf(count, sent)} <small>{num(count)}</small>
                </td>
              ))}
              <td data-numeric>{ago(lastAt)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}
