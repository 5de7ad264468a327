// A delicate value doesn't stay on the clipboard: after a minute it is emptied, unless something else is there by then.

const LIFE_MS = 60_000;

/** False when it couldn't be copied. */
export async function copySecret(text: string, clipboard: Clipboard = navigator.clipboard): Promise<boolean> {
  try {
    await clipboard.writeText(text);
  } catch {
    return false;
  }
  setTimeout(() => void clear(text, clipboard), LIFE_MS);
  return true;
}

/** A window in the background may not read the clipboard, and is there after pasting elsewhere: it tries again in front. */
async function clear(text: string, clipboard: Clipboard): Promise<void> {
  try {
    if ((await clipboard.readText()) === text) await clipboard.writeText('');
  } catch {
    if (!document.hasFocus()) addEventListener('focus', () => void clear(text, clipboard), { once: true });
  }
}
