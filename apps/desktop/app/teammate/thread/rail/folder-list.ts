// Names of folders in running text: two at most, and how many more there are.
import { toBcp47 } from '../../../core/words/locales.ts';

const SHOWN = 2;

export interface FolderList {
  folders: string;
  more: number;
}

export function folderList(names: readonly string[], locale: string): FolderList {
  const shown = names.slice(0, SHOWN);
  const more = names.length - shown.length;
  try {
    const style = more
      ? ({ type: 'unit', style: 'short' } as const)
      : ({ type: 'conjunction', style: 'long' } as const);
    return { folders: new Intl.ListFormat(toBcp47(locale), style).format(shown), more };
  } catch {
    return { folders: shown.join(', '), more };
  }
}
