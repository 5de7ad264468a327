// Puts a text on the clipboard, through the program's window where there is one.
import { createLogger } from '../log/logger.ts';
import { errText } from '../service/network-error.ts';

const log = createLogger('hub-site');

/** Answers whether it is there now. Never rejects. */
export async function copyText(text: string): Promise<boolean> {
  try {
    const bridge: Partial<typeof window.veskarune> = window.veskarune ?? {};
    if (bridge.clipboardWrite) return (await bridge.clipboardWrite(text))?.success === true;
    await navigator.clipboard.writeText(text);
    return true;
  } catch (error) {
    log.warn('copy link failed', errText(error, 'no reason given').slice(0, 120));
    return false;
  }
}

/** The same with their look, for programs that take it. The others get the text. */
export async function copyMarked(text: string, html: string): Promise<boolean> {
  try {
    const as = (type: string, content: string) => ({ [type]: new Blob([content], { type }) });
    await navigator.clipboard.write([
      new ClipboardItem({ ...as('text/plain', text), ...as('text/html', html) }),
    ]);
    return true;
  } catch {
    return copyWords(text);
  }
}

/** Also where the page may not write to the clipboard by itself: the browser's own command still does. */
export async function copyWords(text: string): Promise<boolean> {
  return (await copyText(text)) || copyBySelection(text);
}

function copyBySelection(text: string): boolean {
  const focused = document.activeElement;
  const field = document.createElement('textarea');
  field.value = text;
  field.readOnly = true;
  field.style.cssText = 'position: fixed; inset: 0 auto auto 0; opacity: 0;';
  // Inside the open dialog, if there is one: outside of it nothing can be selected.
  (focused?.closest('dialog') ?? document.body).append(field);
  field.select();
  try {
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    field.remove();
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }
}
