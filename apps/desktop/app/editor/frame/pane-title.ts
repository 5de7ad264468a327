// The title above the open page: its own name, and the folder that it lies in when that says more.
import type { Translate } from '../../core/words/translate.ts';
import { friendlyShareLabel } from '../../drive/model/page-names.ts';

export interface PaneTitle {
  context: string | null;
  leaf: string;
}

export function paneTitle(filePath: string | null | undefined, t: Translate): PaneTitle {
  if (!filePath) return { context: null, leaf: t('htmlViewer.untitledFile') };
  const segments = filePath.split('/').filter(Boolean);
  const leaf = friendlyShareLabel({ path: filePath, resourceKind: 'file' }, t);
  const isIndex = /^index\.html?$/i.test(segments.at(-1) ?? '');
  const context = isIndex ? segments.length >= 4 && segments.at(-3) : segments.length >= 3 && segments.at(-2);
  return { context: context && context !== leaf ? context : null, leaf };
}
