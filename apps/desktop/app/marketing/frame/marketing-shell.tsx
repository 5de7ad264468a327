// The frame of all public pages: the header stays, the page scrolls under it and ends with the footer.
import { type ReactNode, type Ref, useEffect } from 'react';
import { FeedHeader } from './feed-header.tsx';
import './frame.css';
import { MarketingFooter } from './marketing-footer.tsx';
import { probeVisitor } from './visitor.ts';

export interface MarketingShellProps {
  children: ReactNode;
  testId?: string;
  /** Gets the area that scrolls. */
  scrollRef?: Ref<HTMLDivElement>;
}

export function MarketingShell({ children, testId, scrollRef }: MarketingShellProps): ReactNode {
  useEffect(() => void probeVisitor(), []);
  return (
    <div className="mk" data-testid={testId}>
      <FeedHeader />
      <div className="mk-scroll" data-mk-scroll="" ref={scrollRef}>
        <main className="mk-page">{children}</main>
        <MarketingFooter />
      </div>
    </div>
  );
}
