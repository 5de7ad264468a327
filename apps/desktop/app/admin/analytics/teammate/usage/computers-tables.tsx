// The versions in use, and what is done on each kind of device.
import type { ReactNode } from 'react';
import type { TeammateUsage } from '#shared/service/admin/analytics/teammate-usage.ts';
import { TableScroll } from '../../../../core/kit/table/table-scroll.tsx';
import { Card } from '../../sheet/figures.tsx';
import { fmtInt } from '../../sheet/numbers.ts';
import { pct } from '../../sheet/rates.ts';
import { Tag } from '../../sheet/step-rows.tsx';
import { deviceExtras, updateStatesLine, versionRows } from './computers.ts';

/**
 * Shows one row per version with its share of all computers and the kinds it runs on. The rows
 * keep the order in which versionRows gives them; nothing is sorted here. The version can serve as
 * the key because the grouping leaves one row for each.
 */
export function Versions({ answer }: { answer: TeammateUsage }): ReactNode {
  const rows = versionRows(answer);
  // The subtitle comes from the update states and not from the rows, so it is there even when the
  // list is empty and a sentence takes the table's place. The share may be null, which is left to
  // pct to put into words.
  return (
    <Card title="Versions in use" subtitle={updateStatesLine(answer)} pad={false} index={8}>
      {rows.length === 0 && <p className="sh-empty">It runs on no computer yet.</p>}
      {rows.length > 0 && (
        <TableScroll>
          <table className="ds-table tu-words">
            <thead>
              <tr>
                <th scope="col">Version</th>
                <th scope="col" data-numeric>
                  Computers
                </th>
                <th scope="col">Which</th>
              </tr>
            </thead>
            <tbody>
              {rows.map(({ version, installs, share, isNewest, computers }) => (
                <tr key={version}>
                  <th scope="row">
                    {version} {isNewest && <Tag>Newest</Tag>}
                  </th>
                  <td data-numeric>
                    {fmtInt(installs)} · {pct(share)}
                  </td>
                  <td>{computers}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </TableScroll>
      )}
    </Card>
  );
}

/**
 * Takes its rows straight from the answer, without grouping or sums, and only the last column is
 * worked out. A device on which people did nothing but search keeps its row and shows a dash
 * there, so the number of people is still seen.
 */
export function Devices({ answer: { devices } }: { answer: TeammateUsage }): ReactNode {
  // The empty case is about the chosen range: without any device the card stays, with a sentence
  // in place of the headings and the table.
  return (
    <Card title="On their devices" subtitle="Besides searching for files." pad={false} index={4}>
      {devices.length === 0 && <p className="sh-empty">Nobody has used it in this range.</p>}
      {devices.length > 0 && (
        <TableScroll>
          <table className="ds-table tu-words">
            <thead>
              <tr>
                <th scope="col">Device</th>
                <th scope="col" data-numeric>
                  People
                </th>
                <th scope="col">What they did</th>
              </tr>
            </thead>
            <tbody>
              {devices.map((device) => (
                <tr key={device.key}>
                  <th scope="row">{device.label}</th>
                  <td data-numeric>{fmtInt(device.people)}</td>
                  <td>{deviceExtras(device)}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </TableScroll>
      )}
    </Card>
  );
}
