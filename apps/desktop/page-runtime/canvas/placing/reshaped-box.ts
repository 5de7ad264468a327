/** A box while it is resized or turned: how it was, and what is recorded when the person lets it go. */
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __lxSetDragMode } from '../../core/hover/gesture-phase.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { pushElementReplace } from '../../core/operations/record-edit.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { updateOverlayPosition } from '../../core/selection/selection-chrome.ts';
import { settleChromeNext } from '../../core/selection/selection-tracking.ts';

export interface ReshapedBox {
  /** Gives the box the styles that it had at the press, letter for letter. */
  reset(): void;
  /** The box has changed on the page: its frame follows. */
  changed(): void;
  /** One undo step under the label, if anything differs; or the box as it was. */
  end(label: string, cancelled: boolean): void;
}

export function beginReshaping(el: HTMLElement): ReshapedBox {
  // What has been typed is a step of its own.
  if (textEditing.editingElement()) textEditing.stopTextEditing();
  const markup = el.outerHTML;
  const style = el.getAttribute('style');
  const selector = buildCssSelector(el);
  const reset = () => {
    if (style === null) el.removeAttribute('style');
    else el.setAttribute('style', style);
  };
  return {
    reset,
    changed() {
      __lxSetDragMode(true);
      updateOverlayPosition();
    },
    end(label, cancelled) {
      if (cancelled) reset();
      __lxSetDragMode(false);
      if (!el.isConnected) return;
      settleChromeNext(el);
      if (el.outerHTML !== markup) {
        pushElementReplace(el, markup, undefined, label);
        sendContentChanged(selector);
      }
      selectElementForEdit(el);
    },
  };
}
