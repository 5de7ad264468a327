// Stands beside the dialogs about people: once the last of them has closed, the person writes on in the open page.
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';

export function BackToWriting(): null {
  useReturnToWriting();
  return null;
}
