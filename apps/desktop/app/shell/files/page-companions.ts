// The pictures and other files that a page shows from its own folder. They go along when the page gets another folder:
// copies do, since other pages may show them too.
import { isHtmlName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { fileSrcUrl } from '#shared/files/media-address.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { safeDecode } from '../../drive/files/move/destinations.ts';
import { findLocalSiblingRefs } from '../../drive/files/sibling-refs.ts';
import { displayNameOf, namesFile, placeLabel } from './item-name.ts';

/** For a page that has just been moved or copied. Tells when something couldn't go along. */
export async function takeCompanions(from: string, to: string): Promise<void> {
  const [home, folder] = [parentOf(from), parentOf(to)];
  if (!isHtmlName(to) || home === folder) return;
  const { content = '' } = (await window.veskarune.readFile(to).catch(() => null)) ?? {};
  let isWhole = true;
  for (const file of companionsIn(content, leafOf(from))) {
    if (!(await copied(`${home}/${file}`, `${folder}/${file}`))) isWhole = false;
  }
  if (isWhole) return;
  const names = { name: displayNameOf(to, false), folder: placeLabel(home) };
  showToast(t('fileOps.companionsLeft', names), { kind: 'info' });
}

/** Other pages stay, as does what lies outside the page's folder. */
function companionsIn(html: string, selfName: string): string[] {
  const files = findLocalSiblingRefs(html, selfName).map((ref) => safeDecode(ref).replace(/^(?:\.\/)+/, ''));
  return files.filter((file) => namesFile(file) && !isHtmlName(file) && !file.split('/').includes('..'));
}

/** True also when the same file is there already, and when the page has never had it. */
async function copied(sourcePath: string, destPath: string): Promise<boolean> {
  try {
    await apiFetch(
      'POST',
      '/files/copy-item',
      { sourcePath, destPath },
      { credentials: 'include', noRetry: true },
    );
    return true;
  } catch {
    const [source, there] = await Promise.all([sourcePath, destPath].map(bytesAt));
    return !source || (Boolean(there) && isSame(source, there!));
  }
}

async function bytesAt(path: string): Promise<Uint8Array | null> {
  const answer = await fetch(fileSrcUrl(path), { credentials: 'include' }).catch(() => null);
  return answer?.ok ? new Uint8Array(await answer.arrayBuffer()) : null;
}

function isSame(a: Uint8Array, b: Uint8Array): boolean {
  return a.length === b.length && a.every((byte, at) => byte === b[at]);
}
