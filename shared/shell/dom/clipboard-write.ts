// Puts a text on the clipboard, and with it the same as HTML, so that a paste takes the richer form where it can.

/** Never throws: `success` is false when the browser refuses. */
export async function clipboardWrite(text: string, html?: string): Promise<{ success: boolean }> {
  try {
    if (html) await navigator.clipboard.write([bothForms(text, html)]);
    else await navigator.clipboard.writeText(text);
    return { success: true };
  } catch {
    return { success: false };
  }
}

function bothForms(text: string, html: string): ClipboardItem {
  const part = (type: string, value: string) => new Blob([value], { type });
  return new ClipboardItem({ 'text/html': part('text/html', html), 'text/plain': part('text/plain', text) });
}
