/** Dialogs of the tools in the frame. */

/** On a dialog that has the keyboard to itself. */
export const MODAL_ATTR = 'data-qz-is-modal';

/** Whether a dialog is open now; Escape is for it then. One that is on its way out does not count. */
export function toolDialogOpen(): boolean {
  return document.querySelector(`[${MODAL_ATTR}="1"]:not([data-lxk-leaving] *)`) !== null;
}
