// All that is proposed about the open page, in groups. Who wants to see where something is gets the page to look at: the
// sheet makes room by shrinking into its chip.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import type { CheckNotice } from '../checks/check-notice.ts';
import type { LinkedLook } from './linked-look.ts';
import { LinkedRows } from './linked-rows.tsx';
import { arrange, spotTabs } from './own-items.ts';

export interface IntelSheetProps {
  /**
   * In any order: `arrange` sorts them into the groups.
   */
  items: readonly PageIntelItem[];
  /** The id of the one that is being applied. */
  busy: string | null;
  /**
   * Null when there is nothing to tell of a check. A notice alone is enough to keep the sheet from
   * saying that it is empty.
   */
  notice: CheckNotice | null;
  look: LinkedLook;
  /**
   * Called for each row at every render, so it should be cheap. Null only costs the row the names
   * of its tabs.
   */
  readPage(): Document | null;
  onApply(item: PageIntelItem): void;
  onDismiss(item: PageIntelItem): void;
  /** Tells support of the page's errors; missing where nobody would hear of it. */
  onReport?(): void;
  /** Lights these words of the page. */
  onShow(quotes: readonly string[]): void;
  /** Lights what shows these files, or should. */
  onShowFiles(urls: readonly string[]): void;
  onReload(): void;
  onDismissNotice(): void;
  onClose(): void;
}

/**
 * How long the sheet stays mounted after it is marked as leaving; `onClose` is called when this
 * has passed.
 */
const LEAVING_MS = 300;
/**
 * The order on screen. Each name is a key of what `arrange` answers and also the end of a
 * `pageIntel.group.` key, so a new group needs both.
 */
const GROUPS = ['issues', 'links', 'changes', 'looks'] as const;

export function IntelSheet(props: IntelSheetProps): ReactNode {
  const { items, busy, notice, look, readPage, onShow, onShowFiles, onClose } = props;
  const { t } = useTranslation();
  const sheet = useRef<HTMLElement>(null);
  const [isLeaving, setLeaving] = useState(false);
  // Lets the timer call the newest `onClose` without depending on it. As a dependency, a new
  // function from the parent would start the 300 ms again at each render.
  const close = useEffectEvent(onClose);
  useKeyboardReturn();
  // Begins with nothing asked to be lit, and takes the focus so that Escape reaches the sheet's
  // key handler. `onShow` must stay the same function between renders: a new one would run this
  // again, replace the words just lit with none and pull the focus back.
  useEffect(() => {
    onShow([]);
    sheet.current?.focus();
  }, [onShow]);
  // Closing by Escape or the button while the sheet shrinks unmounts it; the cleanup then drops
  // the timer, so that `onClose` isn't called once more.
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(close, LEAVING_MS);
    return () => clearTimeout(timer);
  }, [isLeaving]);

  /** Lights where an item shows, and gives the view of the page back. */
  const locate = (spots: readonly string[], show = onShow) => {
    // A second click while the sheet shrinks is ignored, so the first choice stays lit.
    if (isLeaving) return;
    show(spots);
    const frame = sheet.current;
    const chip = document.querySelector('[data-testid="page-intel-chip"]');
    // The spots are already lit here. Without a chip to shrink into, or when less motion is
    // wanted, the sheet closes at once.
    if (!frame || !chip || prefersReducedMotion()) return onClose();
    // The middle of the chip, measured from the sheet's top left corner. With the sheet's left at
    // 800 and a chip 40 wide at 1000, `--pi-ox` is 1000 + 20 - 800 = 220px. Both are set before
    // `isLeaving`, so they are there when the leaving style applies. A chip to the left of the
    // sheet or above it gives negative values.
    const [from, to] = [frame.getBoundingClientRect(), chip.getBoundingClientRect()];
    frame.style.setProperty('--pi-ox', `${Math.round(to.left + to.width / 2 - from.left)}px`);
    frame.style.setProperty('--pi-oy', `${Math.round(to.top + to.height / 2 - from.top)}px`);
    setLeaving(true);
  };

  const arranged = arrange(items);
  // All three sources have to be empty, since linked rows and the notice are shown outside the
  // groups.
  const isEmpty = !items.length && !notice && !look.count;
  return (
    <section
      ref={sheet}
      className="pi-sheet"
      data-testid="page-intel-sheet"
      data-leaving={isLeaving || undefined}
      aria-label={t('pageIntel.title')}
      tabIndex={-1}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        // Keeps the key from handlers further up, which could close something else as well. This
        // way out skips the shrinking.
        event.stopPropagation();
        onClose();
      }}
    >
      <header>
        <h2>{t('pageIntel.title')}</h2>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={16} aria-hidden="true" />
        </IconButton>
      </header>
      <div className="pi-groups">
        {notice && <Notice {...props} notice={notice} />}
        {GROUPS.map(
          (name) =>
            arranged[name].length > 0 && (
              <div key={name} className="pi-group">
                <h3>{t(`pageIntel.group.${name}`)}</h3>
                <ul>
                  {arranged[name].map((item) => (
                    <Row
                      key={item.id}
                      item={item}
                      isBusy={busy === item.id}
                      page={readPage()}
                      // A file that didn't load has an address, which stands nowhere in the text.
                      onLocate={(spots) => locate(spots, item.job === 'page-error' ? onShowFiles : onShow)}
                      onApply={() => props.onApply(item)}
                      onDismiss={() => props.onDismiss(item)}
                      onReport={item.job === 'page-error' ? props.onReport : undefined}
                    />
                  ))}
                </ul>
              </div>
            ),
        )}
        {look.count > 0 && <LinkedRows look={look} readPage={readPage} onReveal={() => locate([])} />}
        {isEmpty && <p className="pi-empty">{t('pageIntel.empty')}</p>}
      </div>
    </section>
  );
}

/**
 * One proposal. Its words are a button only when it has spots to show, and each action appears
 * only when there is something behind it.
 */
function Row(props: {
  item: PageIntelItem;
  isBusy: boolean;
  page: Document | null;
  onLocate(quotes: readonly string[]): void;
  onApply(): void;
  onDismiss(): void;
  onReport?(): void;
}): ReactNode {
  const { item, isBusy, page } = props;
  const { t } = useTranslation();
  // The severity, "medium" when none is given, reaches the markup only for issues.
  const { title, detail, spots = [], change, severity = 'medium' } = item;
  const tabs = page ? spotTabs(page, spots) : [];
  // A tab without a title goes by its number: tabs 1 "Costs" and 3 without a title give "Costs"
  // and the numbered name for 3, joined by a comma.
  const places = tabs.map(({ n, title: name }) => name || t('doc.tabName', { count: n })).join(', ');
  const words = (
    <>
      <strong>{title}</strong>
      {detail && <span>{detail}</span>}
      {places && <small>{t('pageIntel.onTabs', { tabs: places })}</small>}
    </>
  );
  // These two jobs share one label for the button, whatever the kind of change. For other jobs the
  // kind ends the key, so each kind of change needs its words under `pageIntel.apply.`.
  const isFault = item.job === 'page-error' || item.job === 'page-check';
  return (
    <li className="pi-row" data-severity={item.type === 'issue' ? severity : undefined}>
      {spots.length > 0 ? (
        <button
          type="button"
          className="pi-words"
          title={t('pageIntel.show')}
          onClick={() => props.onLocate(spots)}
        >
          {words}
        </button>
      ) : (
        <div className="pi-words">{words}</div>
      )}
      <div className="pi-acts">
        {change && (
          <Button look="outline" busy={isBusy} onClick={props.onApply}>
            {t(isFault ? 'pageError.fixWithAi' : `pageIntel.apply.${change.kind}`)}
          </Button>
        )}
        {props.onReport && <Button onClick={props.onReport}>{t('pageError.report')}</Button>}
        <IconButton label={t('common.dismiss')} onClick={props.onDismiss}>
          <X size={14} aria-hidden="true" />
        </IconButton>
      </div>
    </li>
  );
}

/**
 * Two forms: a plain line while the check runs, and the result with its actions afterwards.
 */
function Notice(props: IntelSheetProps & { notice: CheckNotice }): ReactNode {
  const { notice } = props;
  const { t } = useTranslation();
  // Has to return first: the type then narrows to the notice that carries `count`, `classes` and
  // `reload`.
  if (notice.kind === 'checking') return <p className="pi-notice">{t('pageIntel.chip.checking')}</p>;
  const { count, classes, reload } = notice;
  return (
    <div className="pi-notice" role="status">
      <p>{t(`pageIntel.fixed_${count === 1 ? 'one' : 'other'}`, { count })}</p>
      {classes.length > 0 && <small>{classes.map((name) => t(`pageVerify.class.${name}`)).join(' · ')}</small>}
      <div className="pi-acts">
        {reload && <Button onClick={props.onReload}>{t('pageIntel.reload')}</Button>}
        <Button onClick={props.onDismissNotice}>{t('common.dismiss')}</Button>
      </div>
    </div>
  );
}
