// What stands over an open page, and the tools that it opens. The bars come with the first page that is written in; their
// place is kept free, so the page stays where it is.
import { type ReactNode, Suspense } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import type { DeskPage } from '../../editor/shell-frame/desk-page.ts';

const OpenPageBars = lazyNamed(() => import('./open-page-bars.tsx'), 'OpenPageBars');

export function pageBars(page: DeskPage): ReactNode {
  return (
    <div className="lx-bars">
      <Suspense>
        <OpenPageBars page={page} />
      </Suspense>
    </div>
  );
}
