// The staff's list of what people have reported, of all products.
import { type ReactNode, useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { BUG_STATUSES, type BugReport, type BugStatus, REPORT_SURFACES } from '#shared/service/support.ts';
import { enumCodec, type UrlCodec, useUrlState } from '../../admin/requests/url-state.ts';
import { onAddressChange, pushAddress } from '../../core/address/address-bar.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { ask } from '../../core/service/ask.ts';
import { errText, statusOf } from '../../core/service/network-error.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { MarketingShell } from '../../marketing/frame/marketing-shell.tsx';
import { useVisitor } from '../../marketing/frame/visitor.ts';
import { ago } from '../tickets/ago.ts';
import { SignedOutContact } from '../tickets/signed-out-contact.tsx';
import '../tickets/tickets.css';
import { BugDetail, StatusPill } from './bug-detail.tsx';
import './bugs.css';

const LIST_PATH = '/support/bugs';
/** The empty text stands for all. */
const PRODUCTS = ['', 'tiravel', 'lumivex'] as const;
const SURFACES = ['', ...REPORT_SURFACES] as const;

/**
 * Unlike the other two filters, status has no empty choice, so the list is always narrowed to one
 * status.
 */
const statusCodec = enumCodec(BUG_STATUSES, 'open');
const productCodec = enumCodec(PRODUCTS, '');
const surfaceCodec = enumCodec(SURFACES, '');

/**
 * Until the visitor is known neither part is drawn. The board is mounted only for somebody signed
 * in, so an anonymous visitor sets off none of its requests.
 */
export function SupportBugsPage(): ReactNode {
  const visitor = useVisitor();
  useEffect(() => {
    document.title = 'Reported bugs';
  }, []);
  return (
    <MarketingShell testId="support-bugs">
      <div className="mk-wrap">
        {visitor?.kind === 'anonymous' && <SignedOutContact />}
        {visitor && visitor.kind !== 'anonymous' && <BugBoard />}
      </div>
    </MarketingShell>
  );
}

/**
 * Filters and the open report both stand in the address; the board reads them from there, so a
 * link or a step back brings up the same view.
 */
function BugBoard(): ReactNode {
  const { t } = useTranslation();
  const [status] = useUrlState('status', statusCodec);
  const [product] = useUrlState('product', productCodec);
  const [surface] = useUrlState('surface', surfaceCodec);
  // Empty choices are left out of the request: status `open`, no product and surface `browser`
  // give just status and surface.
  const query = { status, ...(product && { product }), ...(surface && { surface }) };
  // The filters are passed as text because `query` is a new object at each render, while equal
  // filters give an equal text.
  const list = useAnswer(
    'bugs',
    JSON.stringify(query),
    async (signal) => (await ask('GET /support/bugs', {}, { query, signal })).items ?? [],
    (failure) => (statusOf(failure) === 404 ? 'This page is for the staff.' : 'The reports couldn’t be read.'),
    { keepsLast: true },
  );
  const { selected, isOpen, openDetail } = useDetail();
  // A saved status can move a report out of the filtered list, so the list is read again each
  // time. The report itself is read again only if it is still the one asked for; otherwise it
  // would push aside the one opened meanwhile.
  const { isUpdating, updateStatus } = useStatusChange(async (publicId) => {
    await Promise.all([list.again(), isOpen(publicId) && openDetail(publicId)]);
  });
  // A page's report may come without words, and then its first console error stands for it in the
  // list.
  return (
    <>
      <h1 className="mk-heading">Reported bugs</h1>
      <div className="bg-filters">
        <Filter name="status" options={BUG_STATUSES} codec={statusCodec} />
        <Filter name="product" options={PRODUCTS} codec={productCodec} />
        <Filter name="surface" options={SURFACES} codec={surfaceCodec} />
      </div>
      <Unread {...list} />
      <div className="bg-board" data-open={selected ? '' : undefined}>
        {!list.failure && list.answer?.length === 0 && <p>Nothing is reported here.</p>}
        {!list.failure && list.answer && list.answer.length > 0 && (
          <ul className="bg-list" data-testid="bug-list">
            {list.answer.map((report) => (
              <li key={report.publicId}>
                <button
                  type="button"
                  aria-current={report.publicId === selected?.publicId}
                  onClick={() => void openDetail(report.publicId)}
                >
                  <span className="bg-words">{report.description || report.consoleErrors?.[0]}</span>
                  <small>
                    <StatusPill status={report.status} />
                    {report.publicId} · {report.product} · {report.surface} · {ago(report.createdAt, t)}
                  </small>
                </button>
              </li>
            ))}
          </ul>
        )}
        {selected && (
          <BugDetail
            report={selected}
            isUpdating={isUpdating}
            onStatus={(next) => void updateStatus(selected.publicId, next)}
          />
        )}
      </div>
    </>
  );
}

/**
 * Keeps no value itself: the board reads the same name with the same codec, so a choice here
 * reaches its query through the address. `codec.read` turns the plain text of the select into one
 * of the allowed values.
 */
function Filter<Value extends string>(props: {
  name: string;
  options: readonly Value[];
  codec: UrlCodec<Value>;
}): ReactNode {
  const { name, options, codec } = props;
  const [value, setValue] = useUrlState(name, codec);
  return (
    <label>
      {name}
      <select className="ds-field" value={value} onChange={(event) => setValue(codec.read(event.target.value))}>
        {options.map((one) => (
          <option key={one} value={one}>
            {one || 'all'}
          </option>
        ))}
      </select>
    </label>
  );
}

/** The open report stands in the address, once it is there. */
function useDetail() {
  const [selected, setSelected] = useState<BugReport | null>(null);
  // Gives a text, which React compares by value, so an address change that leaves the report's
  // name alone causes no redraw from here.
  const named = useSyncExternalStore(onAddressChange, bugInAddress);
  // The report asked for last, set before its answer is there. It is a ref because code resuming
  // after an `await` must see the newest value, not the one of its own render.
  const asked = useRef('');
  // Stays the same function across renders. The effect below depends on it and would otherwise
  // fetch again after each render.
  const openDetail = useCallback(async (publicId: string): Promise<void> => {
    asked.current = publicId;
    try {
      const report = await ask('GET /support/bugs/:bug', { bug: publicId });
      // Another one was pressed meanwhile.
      if (asked.current !== publicId) return;
      setSelected(report);
      const place = `${LIST_PATH}/${encodeURIComponent(publicId)}`;
      // A report opened by its address is already in place, so no second history entry is made.
      // For one pressed in the list the new address sets off the effect below, which reads it once
      // more and then finds the path in place. The filters are carried along.
      if (location.pathname !== place) pushAddress(place + location.search);
    } catch (failure) {
      showToast(errText(failure, 'Could not load bug detail'), { kind: 'error' });
    }
  }, []);
  // Follows the address, whoever changed it: a name opens that report, none closes the open one.
  useEffect(() => {
    if (named) {
      void openDetail(named);
      return;
    }
    // One that still loads doesn't open over the list.
    asked.current = '';
    setSelected(null);
  }, [named, openDetail]);
  // Another one may have been opened while this one was changed.
  const isOpen = (publicId: string): boolean => asked.current === publicId;
  return { selected, isOpen, openDetail };
}

/**
 * The controls stay busy until `onChanged` is through as well, so the status isn't offered for
 * another change while the list and report are still being read again.
 */
function useStatusChange(onChanged: (publicId: string) => Promise<void>) {
  const [isUpdating, setUpdating] = useState(false);
  const updateStatus = async (publicId: string, status: BugStatus): Promise<void> => {
    setUpdating(true);
    try {
      await ask('PATCH /support/bugs/:bug', { bug: publicId }, { body: { status } });
      await onChanged(publicId);
    } catch (failure) {
      showToast(errText(failure, 'Could not update status'), { kind: 'error' });
    }
    // Reached after a failure too, since the `catch` tells the person and doesn't rethrow.
    setUpdating(false);
  };
  return { isUpdating, updateStatus };
}

function bugInAddress(): string {
  // `/support/bugs/B` splits into an empty text, `support`, `bugs` and `B`, so the name is at
  // index 3. The list's own address has nothing there and gives an empty text.
  const name = location.pathname.split('/')[3] ?? '';
  try {
    // Throws on a malformed escape such as a lone `%`. This runs while the page is drawn, so the
    // raw name is used instead of letting the whole page fail.
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
