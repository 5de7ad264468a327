// By which doors a comment box is opened in the editor, and how far visitors of published pages get.
import type { ReactNode } from 'react';
import type { CommentStats } from '#shared/service/admin/analytics/comments.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { Card } from '../sheet/figures.tsx';
import { fmtInt } from '../sheet/numbers.ts';
import { kOfN, pct, rate } from '../sheet/rates.ts';
import { Tag } from '../sheet/step-rows.tsx';
import { publishedFunnel } from './boxes.ts';
import './comments.css';
import { editorDoors, summarizeDoors } from './doors.ts';

export function EditorDoors({ ui, index }: Pick<CommentStats, 'ui'> & { index: number }): ReactNode {
  const rows = editorDoors(ui);
  const { doors, reach } = ui ?? {};
  const summary = summarizeDoors(ui);
  return (
    <Card title="How they come to the comment box in the editor" pad={false} wide index={index}>
      {rows.length === 0 && <p className="sh-empty">Nobody has opened one in this range.</p>}
      {rows.length > 0 && (
        <TableScroll>
          <table className="ds-table">
            <thead>
              <tr>
                <th scope="col">Door</th>
                {['Opened', 'People', 'Posted'].map((heading) => (
                  <th key={heading} scope="col" data-numeric>
                    {heading}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {rows.map(({ key, label, kind, opens, people, converted }) => (
                <tr key={key}>
                  <th scope="row">
                    {label} <Tag>{kind === 'toolbar' ? 'toolbar' : 'on the page'}</Tag>
                  </th>
                  <td data-numeric>{fmtInt(opens)}</td>
                  <td data-numeric>{fmtInt(people)}</td>
                  <td data-numeric title={rate(converted, opens).kOfN}>
                    {rate(converted, opens).pct ?? '—'}
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        </TableScroll>
      )}
      <dl className="cm-facts" data-inset>
        <Fact
          label="Opened by the toolbar"
          value={pct(summary.toolbarShareOfOpens)}
          note={doors && kOfN(doors.toolbarOpens, doors.opens)}
        />
        <Fact
          label="People who use the toolbar for it"
          value={pct(summary.toolbarShareOfOpeners)}
          note={doors && kOfN(doors.toolbarPeople, doors.people)}
        />
        <Fact
          label="Posted, from the toolbar"
          value={pct(summary.toolbarConversion)}
          note={doors && kOfN(doors.toolbarConverted, doors.toolbarOpens)}
        />
        <Fact
          label="Posted, from the page"
          value={pct(summary.pageConversion)}
          note={doors && kOfN(doors.converted - doors.toolbarConverted, doors.opens - doors.toolbarOpens)}
        />
        <Fact
          label="Reach of the toolbar’s buttons"
          value={pct(summary.reach)}
          note={reach && `${kOfN(reach.toolbarPeople, reach.active)} who edited something`}
        />
      </dl>
    </Card>
  );
}

/** Fewer who write than this, of those who open the box, is worth a look. */
const FEW_POST = 0.3;

export function OnPublishedPages({ answer, index }: { answer: CommentStats; index: number }): ReactNode {
  const posted = answer.surfaces.find(({ surface }) => surface === 'PUBLISHED')?.comments ?? 0;
  const { opens, boxSignedIn, boxSignedOut } = publishedFunnel(answer.ui, posted);
  const boxes = boxSignedIn + boxSignedOut;
  const share = rate(posted, boxes);
  return (
    <Card title="On published pages" index={index}>
      <dl className="cm-facts">
        <Fact label="Opened the comments" value={fmtInt(opens)} />
        <Fact label="Opened a box, signed in" value={fmtInt(boxSignedIn)} />
        <Fact label="Opened a box, not signed in" value={fmtInt(boxSignedOut)} />
        <Fact
          label="Posted"
          value={fmtInt(posted)}
          note={share.pct && `${share.pct} of the boxes`}
          warns={share.value !== null && share.value < FEW_POST}
        />
      </dl>
    </Card>
  );
}

interface FactProps {
  label: string;
  value: ReactNode;
  note?: string | null;
  /** The note says that something isn't well. */
  warns?: boolean;
}

export function Fact({ label, value, note, warns = false }: FactProps): ReactNode {
  return (
    <div>
      <dt>
        {label}
        {note && <small data-warns={warns || undefined}>{note}</small>}
      </dt>
      <dd>{value}</dd>
    </div>
  );
}
