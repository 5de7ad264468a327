// Lets the person drag a file of theirs out of the window, into a folder or another program.
import type { AgentFile } from '#shared/shell/teammate-agent.ts';

/**
 * Called as the press begins: a drag that starts takes what is known by then, and no later word. Answers the drop's effect;
 * "none" when nothing was dragged, or it landed nowhere.
 */
export function dragOut(asked: Promise<AgentFile | null>): Promise<string> {
  let file: AgentFile | null = null;
  asked.then(
    (found) => {
      file = found;
    },
    () => {},
  );
  return new Promise((resolve) => {
    const over = new AbortController();
    const end = (effect = 'none') => {
      over.abort();
      resolve(effect);
    };
    const options = { capture: true, signal: over.signal };
    const start = (event: DragEvent): void => {
      if (!file || !event.dataTransfer) {
        event.preventDefault();
        end();
        return;
      }
      const { type, name, url } = file;
      event.dataTransfer.effectAllowed = 'copy';
      // A colon would end the name.
      const named = name.replaceAll(':', '_');
      event.dataTransfer.setData('DownloadURL', `${type}:${named}:${new URL(url, location.href).href}`);
    };
    window.addEventListener('dragstart', start, options);
    window.addEventListener('dragend', ({ dataTransfer }) => end(dataTransfer?.dropEffect), options);
    window.addEventListener('mouseup', () => end(), options);
  });
}
