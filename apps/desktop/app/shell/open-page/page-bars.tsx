// What stands over an open page, and the tools that it opens. The bars come with the first page that is written in; their
// place is kept free, so the page stays where it is.
import { type ReactNode, Suspense, useRef } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { TOAST_AVOID_ATTR } from '../../core/kit/place/toast-lift.ts';
import { usePhone } from '../../core/kit/use-phone.ts';
import type { DeskPage } from '../../editor/shell-frame/desk-page.ts';
import { useDockLift } from '../../editor/shell-frame/dock-lift.ts';
import { besidePage } from './page-stands.ts';
import { useNoticeDock } from './together/notice-dock.ts';

const OpenPageBars = lazyNamed(
  besidePage(() => import('./open-page-bars.tsx')),
  'OpenPageBars',
);

export const pageBars = (page: DeskPage): ReactNode => <Bars page={page} />;

function Bars({ page }: { page: DeskPage }): ReactNode {
  const dock = useRef<HTMLDivElement>(null);
  // There they stand below the page.
  const isDocked = usePhone();
  useDockLift(dock, isDocked);
  useNoticeDock(dock, isDocked);
  return (
    <div ref={dock} className="lx-bars" {...{ [TOAST_AVOID_ATTR]: '' }}>
      <Suspense>
        <OpenPageBars page={page} />
      </Suspense>
    </div>
  );
}
