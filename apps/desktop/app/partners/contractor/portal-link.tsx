// Moving within the contractors' portal: by links, so that each place can be opened beside the others, too.
import type { ReactNode } from 'react';
import { pushAddress } from '../../core/address/address-bar.ts';
import { isPlainClick } from '../../core/boot/app-links.ts';
import { type ContractorRoute, routeToUrl } from './contractor-route.ts';

export function goTo(route: ContractorRoute): void {
  pushAddress(routeToUrl(route));
  window.scrollTo(0, 0);
}

export interface PortalLinkProps {
  to: ContractorRoute;
  className?: string;
  /** Of a link that looks like a button. */
  look?: 'primary' | 'outline' | 'plain';
  children: ReactNode;
}

export function PortalLink({ to, className, look, children }: PortalLinkProps): ReactNode {
  return (
    <a
      className={className ?? (look && 'ds-button')}
      data-look={look}
      href={routeToUrl(to)}
      onClick={(event) => {
        if (!isPlainClick(event.nativeEvent)) return;
        event.preventDefault();
        goTo(to);
      }}
    >
      {children}
    </a>
  );
}
