// What the menus over the open page offer for it as a whole: the same as the buttons beside its name.
import { createElement } from 'react';
import { FILE_ICONS, type FileAction } from '../../drive/files/move/crumb-pieces.tsx';
import type { PageScopeItem } from '../../toolbars/bar/page-scope.tsx';

let offered: readonly FileAction[] = [];

/** Until the function that it answers is called. */
export function offerForPage(actions: readonly FileAction[]): () => void {
  offered = actions;
  return () => {
    if (offered === actions) offered = [];
  };
}

export function pageScopeItems(): PageScopeItem[] {
  return offered.map(({ id, label, onSelect }) => ({
    key: id,
    label,
    icon: createElement(FILE_ICONS[id], { size: 16 }),
    onClick: onSelect,
  }));
}
