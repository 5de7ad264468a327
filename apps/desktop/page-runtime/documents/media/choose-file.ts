/** The system's file chooser. It opens only while the browser counts a press in this frame as the person's own. */
import { chromeElement } from '../../core/frame/runtime-chrome.ts';

/** Calls back with the chosen file; a chooser that is closed without one calls nothing. */
export function chooseFile(overlay: string, accept: string, chosen: (file: File) => void): void {
  const input = chromeElement('input', overlay);
  input.type = 'file';
  input.accept = accept;
  input.tabIndex = -1;
  input.style.cssText = 'position:fixed;left:-9999px;opacity:0';
  input.addEventListener('change', () => {
    input.remove();
    const file = input.files?.[0];
    if (file) chosen(file);
  });
  input.addEventListener('cancel', () => input.remove());
  document.body.append(input);
  input.click();
}
