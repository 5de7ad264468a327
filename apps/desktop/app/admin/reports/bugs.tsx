// What people report as broken, in all products.
import type { ReactNode } from 'react';
import type { BugReport, BugStatus } from '#shared/service/support.ts';
import { Filter } from '../kit/filter.tsx';
import { Pill } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import { enumCodec, useUrlState } from '../requests/url-state.ts';
import { useReportList } from './report-list.tsx';
import { ReportTable } from './report-table.tsx';
import { ago, shortUrl, webAddress } from './short-age.ts';
import { PRODUCT_NAMES } from './ticket-words.ts';

const STATUSES: Readonly<Record<BugStatus, string>> = {
  open: 'Open',
  triaged: 'Triaged',
  closed: 'Closed',
  'wont-fix': 'Won’t fix',
};
/**
 * Typed by BugStatus like the names above, so a new status has to get both before this compiles.
 */
const TONES: Readonly<Record<BugStatus, Tone>> = {
  open: 'warn',
  triaged: 'info',
  closed: 'good',
  'wont-fix': 'muted',
};
/** So much of what was written tells one from another. */
const SHOWN = 160;

/**
 * An empty choice is allowed beside the known statuses; `wanted` then skips that check.
 */
const statusCodec = enumCodec(['', ...Object.keys(STATUSES)], '');
const productCodec = enumCodec(['', ...Object.keys(PRODUCT_NAMES)], '');

/**
 * Both filters are kept in the address and choose among the rows of the list; the path given to
 * useReportList carries neither. A bug has to pass both, so with status open and no product
 * chosen, open bugs of all products are wanted.
 */
export function SysAdminBugs(): ReactNode {
  const [status, setStatus] = useUrlState('status', statusCodec);
  const [product, setProduct] = useUrlState('product', productCodec);
  const list = useReportList<BugReport>('/api/v1/sys-admin/bugs');
  return (
    <ReportTable
      title="Bugs"
      list={list}
      wanted={(bug) => (!status || bug.status === status) && (!product || bug.product === product)}
      filters={
        <>
          <Filter label="Status" options={STATUSES} chosen={status} onChoose={setStatus} />
          <Filter label="Product" options={PRODUCT_NAMES} chosen={product} onChoose={setProduct} />
        </>
      }
      columns={['What happens', 'Status', 'Where', 'Product', 'From', 'Age']}
      empty="Nobody has reported a bug here."
    >
      {({ publicId, description, consoleErrors, url, replyTo, createdAt, ...bug }) => {
        // Each `||` also passes over an empty string, so a report without words shows its first
        // console error, and failing that its id. The link thus has something to click.
        const words = description || consoleErrors?.[0] || publicId;
        // The page becomes a link only if webAddress gives one back. Otherwise it is plain text,
        // and the surface takes its place when the short address is empty.
        const address = webAddress(url);
        return (
          <>
            <td data-words="" dir="auto">
              <a href={`/support/bugs/${publicId}`}>{words.slice(0, SHOWN)}</a>
            </td>
            <td>
              <Pill tone={TONES[bug.status]}>{STATUSES[bug.status]}</Pill>
            </td>
            <td>
              {address ? (
                <a href={address} title={url}>
                  {shortUrl(url)}
                </a>
              ) : (
                shortUrl(url) || bug.surface
              )}
            </td>
            <td>{PRODUCT_NAMES[bug.product]}</td>
            <td>{replyTo}</td>
            <td>{ago(createdAt)}</td>
          </>
        );
      }}
    </ReportTable>
  );
}
