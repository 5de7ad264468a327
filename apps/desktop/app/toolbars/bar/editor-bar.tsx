// The bar over an open page: where it lies, its menus, and what it offers to those who read and write it together.
import { type ReactNode, Suspense, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useStore } from '../../core/store.ts';
import { NAMED_BAR_ATTR } from '../../editor/menus/bar-items.ts';
import { openMenus } from '../../editor/menus/open-menus.ts';
import { freeBeside } from './free-room.ts';
import type { PageScopeItem } from './page-scope.tsx';

const BarMenus = lazyNamed(() => import('./bar-menus.tsx'), 'BarMenus');

export interface EditorBarProps {
  crumbs: ReactNode;
  /** What the File menu offers for the page as a whole. */
  scope(): PageScopeItem[];
  /** Save sign, people, Vyr, comments, share. */
  children: ReactNode;
}

export function EditorBar({ crumbs, scope, children }: EditorBarProps): ReactNode {
  const hasMenus = useStore(openMenus, (open) => open !== null);
  const row = useRef<HTMLDivElement>(null);
  const isFolded = useFolding(row);
  return (
    <div className="eb-header" {...{ [NAMED_BAR_ATTR]: '' }}>
      <div className="eb-crumbs">{crumbs}</div>
      <div className="eb-tools">
        <div ref={row} className="eb-menus">
          <Suspense>{hasMenus && <BarMenus isFolded={isFolded} scope={scope} />}</Suspense>
        </div>
        {children}
      </div>
    </div>
  );
}

/** Whether the menus have no room beside the place's name, and fold into one button. */
function useFolding(row: React.RefObject<HTMLDivElement | null>): boolean {
  const [isFolded, setFolded] = useState(false);
  /** How wide they were when they last stood side by side. */
  const full = useRef(0);
  useLayoutEffect(() => {
    const menus = row.current!;
    const header = menus.closest('.eb-header')!;
    const look = () => {
      if (!menus.childElementCount) return;
      // Before they are painted: nobody sees them stand over the place's name.
      flushSync(() =>
        setFolded((now) => {
          const free = freeBeside(menus);
          if (!now) full.current = menus.offsetWidth;
          return now ? free + menus.offsetWidth < full.current : free < 0;
        }),
      );
    };
    const sizes = new ResizeObserver(look);
    // What stands beside the menus comes and goes, too.
    const parts = [header, menus, menus.parentElement!, header.querySelector('.eb-crumbs')!];
    for (const el of parts) sizes.observe(el);
    return () => sizes.disconnect();
  }, [row]);
  return isFolded;
}
