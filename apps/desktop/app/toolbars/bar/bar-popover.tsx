// What opens from a button of a bar: beside it, or as a sheet from the bottom edge on a phone. The page keeps its caret and
// its selection; only a field inside takes the keyboard, and closing gives it back.
import {
  type CSSProperties,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { MARGIN, type MenuPlace, placeMenu, type Size } from '../../core/kit/menus/menu-placement.ts';
import { isPhone } from '../../core/kit/use-phone.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { PAGE_PRESS_EVENT } from '../../core/window-events.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { classes } from './bar-button.tsx';
import { ensureEditorBarStyles } from './bar-styles.ts';
import { keepInPage } from './press.ts';

export interface BarPopoverProps {
  /** The button that it belongs to. */
  anchor: Element;
  label: string;
  onClose(): void;
  /** It was opened by key: its first control takes the keyboard. */
  byKey?: boolean;
  /** The page has opened it and hands over each key that is typed: none of them closes it. */
  keysInPage?: boolean;
  align?: 'left' | 'right' | 'center';
  /** It opens beside its button, as a submenu does. */
  side?: boolean;
  className?: string;
  testId?: string;
  children: ReactNode;
}

const CONTROLS = 'button:not(:disabled), input, select, textarea, [tabindex="0"]';

export function BarPopover(props: BarPopoverProps): ReactNode {
  const {
    anchor,
    label,
    onClose,
    byKey,
    keysInPage,
    align = 'left',
    side,
    className,
    testId,
    children,
  } = props;
  ensureEditorBarStyles();
  useKeyboardReturn();
  const frame = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<MenuPlace | null>(null);
  const [isSheet] = useState(isPhone);
  const close = useEffectEvent(onClose);

  useLayoutEffect(() => {
    const popover = frame.current!;
    const put = () => {
      const { offsetWidth, offsetHeight, clientHeight, scrollHeight } = popover;
      const size = { width: offsetWidth, height: scrollHeight + offsetHeight - clientHeight };
      const view = { width: innerWidth, height: innerHeight };
      if (!isSheet)
        setPlace(
          side ? besideRow(size, view, anchor) : placeMenu(size, view, { el: anchor, align, isBeside: true }),
        );
    };
    put();
    // What it holds may come later, or change.
    const sizes = new ResizeObserver(put);
    sizes.observe(popover);
    return () => sizes.disconnect();
  }, [anchor, align, side, isSheet]);
  const isShown = isSheet || place !== null;
  useEffect(() => {
    if (byKey && isShown) frame.current!.querySelector<HTMLElement>(CONTROLS)?.focus();
  }, [byKey, isShown]);
  useEffect(() => {
    const onPress = ({ target }: Event) => {
      if (!(target instanceof Element) || frame.current?.contains(target)) return;
      const isButton = anchor.contains(target);
      // A further popover may have opened from this one.
      if (!isButton && target.closest('[data-eb-pop]')) return;
      leaveField(frame.current);
      if (!isButton) close();
    };
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented || isCovered(frame.current)) return;
      event.preventDefault();
      event.stopPropagation();
      close();
    };
    const onPagePress = () => {
      leaveField(frame.current);
      close();
    };
    document.addEventListener('pointerdown', onPress, true);
    window.addEventListener('keydown', onKey, true);
    window.addEventListener(PAGE_PRESS_EVENT, onPagePress);
    return () => {
      document.removeEventListener('pointerdown', onPress, true);
      window.removeEventListener('keydown', onKey, true);
      window.removeEventListener(PAGE_PRESS_EVENT, onPagePress);
    };
  }, [anchor]);
  useEffect(() => {
    if (!keysInPage) toEditorFrame('shell:popover', { isOpen: true });
    const end = onFrameReport('close-context-menu', () => close());
    return () => {
      end();
      toEditorFrame('shell:popover', { isOpen: document.querySelectorAll('[data-eb-pop]').length > 1 });
    };
  }, [keysInPage]);

  return createPortal(
    <div
      ref={frame}
      className={classes('eb-pop', className)}
      data-eb-pop=""
      data-sheet={isSheet || undefined}
      data-testid={testId}
      role="dialog"
      aria-label={label}
      style={
        isSheet
          ? undefined
          : ({
              left: place?.left,
              top: place?.top,
              // No style sheet may have it higher; some have it lower.
              '--eb-room': place?.maxHeight === undefined ? undefined : `${place.maxHeight}px`,
              transformOrigin: place?.origin,
              visibility: place ? undefined : 'hidden',
            } as CSSProperties)
      }
      onMouseDown={keepInPage}
    >
      {children}
    </div>,
    document.body,
  );
}

/** What is typed in a field counts once it is left, and nobody hears of that when it has gone. */
function leaveField(popover: Element | null): void {
  const { activeElement: field } = document;
  if (popover?.contains(field) && isTextEntry(field)) (field as HTMLElement).blur();
}

/** Level with its row, on the side where there is room. */
function besideRow(menu: Size, view: Size, row: Element): MenuPlace {
  const box = row.getBoundingClientRect();
  const isRtl = getComputedStyle(row).direction === 'rtl';
  const [before, after] = [box.left - menu.width, box.right];
  const fitsAfter = after + menu.width <= view.width - MARGIN;
  const isAfter = isRtl ? before < MARGIN && fitsAfter : fitsAfter || before < MARGIN;
  const held = (at: number, room: number, size: number) => Math.max(MARGIN, Math.min(at, room - size - MARGIN));
  return {
    left: held(isAfter ? after : before, view.width, menu.width),
    top: held(box.top - 7, view.height, menu.height),
    origin: isAfter ? 'left top' : 'right top',
  };
}

/** Escape closes the popover that was opened last. */
function isCovered(popover: Element | null): boolean {
  const all = [...document.querySelectorAll('[data-eb-pop]')];
  return all.at(-1) !== popover;
}
