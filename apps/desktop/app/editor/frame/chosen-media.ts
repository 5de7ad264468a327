// Pictures, films and sounds of the workspace that the person chooses for the open page. Its scripts get nothing from elsewhere, if somebody
// else may have written them, so the program hears of the choice before the page does.
import { parentOf } from '#shared/files/drive-path.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { ask } from '../../core/service/ask.ts';

const CHOOSES: readonly string[] = ['insertImage', 'insertVideo', 'insertAudio', 'changeMediaSource'];
/** Without a connection, the picture goes in all the same. */
const QUICK = { noRetry: true, silent: true, timeoutMs: 3000 } as const;
const ADDRESS = /\/api\/v1\/media\/raw\/([^"?#\s]+)/g;

/** Settles when the page may show them; null when that is so already. */
export function tellChosen({ command, value = '' }: ToolbarAction, pagePath: string): Promise<unknown> | null {
  if (!CHOOSES.includes(command)) return null;
  const named = [...value.matchAll(ADDRESS)].map(([, path]) => decodeURIComponent(path!));
  const files = named.filter((path) => !path.startsWith(`${parentOf(pagePath)}/media/`));
  return files.length
    ? ask('POST /media/chosen', {}, { body: { pagePath, files }, ...QUICK }).catch(() => {})
    : null;
}
