/** Popovers of tools: they stand at something on the page, follow it, and go when it goes. */
import { keyOf } from '#shared/frame/key-of.ts';
import { frameLog } from '../frame/frame-log.ts';
import { tellWhileOpen } from '../input/typing-signs.ts';
import { keepKeyboardFromText, leaveKeyboardToText } from './tool-dialog.ts';
import { leaveAndRemove, tkRoot } from './tool-elements.ts';
import { tkCss } from './tool-styles.ts';

/** Where a popover stands, in pixels of the frame, and the point that it grows from. */
export interface PopoverPlace {
  left: number;
  top: number;
  origin?: string;
}

export interface PopoverOptions {
  className?: string;
  overlay: string;
  role?: string;
  ariaLabel?: string;
  /** Presses inside leave the page its caret and its selection. Popovers with fields turn this off. */
  keepCaret?: boolean;
  /** Null when there is nothing left to stand at: then the popover closes. */
  place(el: HTMLElement): PopoverPlace | null | undefined;
  closeOnEscape?: boolean;
  closeOnOutsidePress?: boolean;
  /** `isCutOff`: somebody was writing in one of its fields, and hasn't closed it. The keyboard stays out of the text. */
  onClose?(isCutOff: boolean): void;
}

export interface ToolPopover {
  el: HTMLElement;
  /** Measures and moves it. Called once it is filled, and again whenever its content changes. */
  place(): void;
  close(): void;
  /** For when what it was about is gone. Whoever was writing in it goes on nowhere: no other text gets the rest of their words. */
  cutOff(): void;
  isOpen(): boolean;
}

export function openToolPopover(options: PopoverOptions): ToolPopover {
  const el = tkRoot(`lxk-pop ${options.className ?? ''}`.trim(), options.overlay);
  if (options.role) el.setAttribute('role', options.role);
  if (options.ariaLabel) el.setAttribute('aria-label', options.ariaLabel);
  if (options.keepCaret !== false) el.addEventListener('mousedown', (event) => event.preventDefault());
  document.body.append(el);

  const listening = new AbortController();
  const { signal } = listening;
  const end = (isCutOff: boolean) => {
    if (signal.aborted) return;
    listening.abort();
    leaveAndRemove(el, 120);
    if (isCutOff) keepKeyboardFromText();
    else if (options.keepCaret === false) leaveKeyboardToText(el);
    try {
      options.onClose?.(isCutOff);
    } catch (error) {
      frameLog.warn('[tool-popover] onClose failed', String(error).slice(0, 160));
    }
  };
  const popover: ToolPopover = {
    el,
    place() {
      if (signal.aborted) return;
      const at = options.place(el);
      if (!at) {
        popover.cutOff();
        return;
      }
      tkCss(el, { left: `${Math.round(at.left)}px`, top: `${Math.round(at.top)}px` });
      if (at.origin) tkCss(el, { '--lxk-origin': at.origin });
    },
    close: () => end(false),
    cutOff: () => end(isWrittenIn(el)),
    isOpen: () => !signal.aborted,
  };

  document.addEventListener('scroll', popover.place, { capture: true, passive: true, signal });
  addEventListener('resize', popover.place, { signal });
  if (options.closeOnEscape) {
    // On the window, so that the key reaches nothing of the page or of the editor.
    const byEscape = (event: KeyboardEvent) => {
      if (keyOf(event) !== 'Escape') return;
      // One that went with the page's old content takes no key any more.
      if (el.isConnected) {
        event.preventDefault();
        event.stopImmediatePropagation();
      }
      popover.close();
    };
    addEventListener('keydown', byEscape, { capture: true, signal });
  }
  if (options.closeOnOutsidePress) {
    tellWhileOpen(el);
    const byPress = (event: Event) => {
      if (!(event.target instanceof Node && el.contains(event.target))) popover.close();
    };
    addEventListener('pointerdown', byPress, { capture: true, signal });
    addEventListener('blur', (event) => event.target === window && popover.close(), { signal });
  }
  return popover;
}

function isWrittenIn(el: Element): boolean {
  const { activeElement } = document;
  return (
    el.contains(activeElement) &&
    activeElement!.matches('textarea, input:not([type="checkbox"], [type="radio"])')
  );
}
