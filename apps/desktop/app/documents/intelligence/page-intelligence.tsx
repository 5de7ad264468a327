// A small chip in the corner of the open page tells what there is to know about it. It opens into a sheet with the
// proposals, and the sheet shrinks back into it when the page itself is to be seen.
import { Sparkles, TriangleAlert } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import { track } from '../../core/analytics/track.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onSourceDocChanged } from '../../page-copy/source-document.ts';
import type { CheckNotice } from '../checks/check-notice.ts';
import { type ApplyDoors, applyItem } from './apply-item.ts';
import { useArrival, useNoticeArrival } from './arrival.ts';
import { countUse, useCountedLooks } from './count-use.ts';
import { IntelSheet } from './intel-sheet.tsx';
import { useLinkedLook } from './linked-look.ts';
import { chipFacts, rowProps } from './own-items.ts';
import { type OpenPage, usePageIntelligence } from './use-page-intelligence.ts';
import './intelligence.css';

/** Opens the sheet. */
export const PAGE_INTEL_OPEN_EVENT = 'lx:page-intel-open';

export interface PageIntelligenceProps extends OpenPage, ApplyDoors {
  notice: CheckNotice | null;
  onReload(): void;
  onDismissNotice(): void;
  /** Tells support of the page's errors. */
  onReport?(): void;
  /** Whether the page marks its linked values. */
  onLinkedLook(isOn: boolean): void;
}

/**
 * Joins the items of the page, the notice about a check and the linked values into one chip and
 * one sheet. Both stay mounted through this component, so the spots lit in the page are put out
 * when it goes.
 */
export function PageIntelligence(props: PageIntelligenceProps): ReactNode {
  const { filePath, readPage, notice } = props;
  const { t } = useTranslation();
  const { items, settle } = usePageIntelligence(props);
  const [isOpen, setOpen] = useState(false);
  // While the sheet is open it shows the switch itself, so isOpen makes the hook claim the notice
  // about hidden marks for that time.
  const look = useLinkedLook(filePath, readPage, props.onLinkedLook, isOpen);
  const [busy, setBusy] = useState<string | null>(null);
  // The sum serves as key of the chip's icon, so a change in either part mounts the icon afresh.
  const beat = useArrival(filePath, items) + useNoticeArrival(notice);
  const show = useSpots();

  useEffect(() => {
    // The event opens and never toggles, so sending it while the sheet is open does no harm.
    const open = () => setOpen(true);
    window.addEventListener(PAGE_INTEL_OPEN_EVENT, open);
    return () => window.removeEventListener(PAGE_INTEL_OPEN_EVENT, open);
  }, []);

  /** The person has dealt with it. After the last one there is nothing left to see, and they write on. */
  const settled = (item: PageIntelItem, isDone: boolean) => {
    settle(item, isDone);
    // The list is the one of this render and still holds the settled item, so "every" asks whether
    // it was the only one. A notice or linked values keep the sheet open, as there is still
    // something in it to see.
    if (!notice && !look.count && items.every(({ id }) => id === item.id)) setOpen(false);
  };
  const apply = async (item: PageIntelItem) => {
    // One item at a time: while another is being applied, a further click is dropped, not queued.
    if (busy) return;
    setBusy(item.id);
    track('page_intel_apply', { surface: 'page-intel', properties: rowProps(item) });
    countUse('run', item);
    const isDone = await applyItem(item, props, t);
    setBusy(null);
    // If the item wasn't applied it stays in the list and can be tried again.
    if (isDone) settled(item, true);
  };
  const dismiss = (item: PageIntelItem) => {
    track('page_intel_dismiss', { surface: 'page-intel', properties: rowProps(item) });
    countUse('dismissed', item);
    // Puts out the words that were lit in the page, as the row they belonged to is about to go.
    show([]);
    settled(item, false);
  };

  const facts = chipFacts(items);
  const label = chipLabel(facts, notice, look.count, t);
  useCountedLooks(filePath, label !== '', isOpen, facts);
  // This return has to come after all hooks, or their number would differ between renders. An open
  // sheet stays even when there is nothing left for the chip to say.
  if (!label && !isOpen) return null;
  return (
    <>
      {label && (
        <button
          type="button"
          className="pi-chip"
          data-testid="page-intel-chip"
          data-tone={facts.serious ? 'danger' : facts.issues ? 'warn' : undefined}
          data-busy={notice?.kind === 'checking' || undefined}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          <span key={beat} className="pi-beat" data-new={beat > 0 || undefined} aria-hidden="true">
            {facts.issues ? <TriangleAlert size={16} /> : <Sparkles size={16} />}
          </span>
          {label}
        </button>
      )}
      {isOpen && (
        <IntelSheet
          items={items}
          busy={busy}
          notice={notice}
          look={look}
          readPage={readPage}
          onShowFiles={showFiles}
          onApply={(item) => void apply(item)}
          onDismiss={dismiss}
          onShow={show}
          onReport={props.onReport}
          onReload={props.onReload}
          onDismissNotice={props.onDismissNotice}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

/** Lights words in the page. They go out when the person writes on. */
function useSpots(): (quotes: readonly string[]) => void {
  // A ref and not state: lighting words needs no new render, and show keeps its identity, so the
  // effect below subscribes once.
  const isLit = useRef(false);
  const show = useCallback((quotes: readonly string[]) => {
    // The listener below calls this with an empty list at every change of the page. Without the
    // check, each of them would send a message to the frame though nothing is lit.
    if (!quotes.length && !isLit.current) return;
    isLit.current = quotes.length > 0;
    toEditorFrame('page-intel:spots', { quotes: [...quotes] });
  }, []);
  useEffect(() => {
    const end = onSourceDocChanged(() => show([]));
    // Stops listening first, then puts out what may still be lit, so no marks outlive the
    // component.
    return () => {
      end();
      show([]);
    };
  }, [show]);
  return show;
}

function showFiles(urls: readonly string[]): void {
  toEditorFrame('issues:show', { urls: [...urls] });
}

/**
 * The first that applies wins: issues, then the notice, then ideas, then linked values. With two
 * issues and three ideas the chip speaks of two issues. An empty string means that there is no
 * chip.
 */
function chipLabel(
  { issues, ideas }: ReturnType<typeof chipFacts>,
  notice: CheckNotice | null,
  linked: number,
  t: Translate,
): string {
  // Picks between two forms of the key: a count of 1 takes "_one", any other number "_other".
  const counted = (key: string, count: number) => t(`${key}_${count === 1 ? 'one' : 'other'}`, { count });
  if (issues) return counted('pageIntel.chip.issues', issues);
  if (notice) return t(`pageIntel.chip.${notice.kind}`);
  if (ideas) return counted('pageIntel.chip.ideas', ideas);
  return linked ? counted('pageIntel.chip.linked', linked) : '';
}
