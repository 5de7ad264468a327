// The header of all public pages: what there is, the visitor's language, and the way in.
import { Menu, X } from 'lucide-react';
import { type MouseEvent, type ReactNode, useRef, useState } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { trackFeedSection } from '../../core/analytics/feed-sections.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { LanguageList } from '../../core/kit/controls/language-list.tsx';
import { BrandWordmark } from '../../core/kit/marks/wordmark.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { useAccountSteps } from './account-steps.tsx';
import './header.css';
import { topbarEventFromTestId } from './header-events.ts';
import { companyEntries, type MenuEntry, productEntries, supportEntries } from './menus.ts';
import { MenuLinks, NavMenu, useLeaving } from './nav-menu.tsx';
import { useOwnHandle } from './own-handle.ts';
import { useVisitor } from './visitor.ts';
import { DrawerAccount, VisitorControls } from './visitor-controls.tsx';

/**
 * The wide menus and the drawer are drawn from the same lists, so an entry added to one appears in
 * both. In the drawer the links get the mark `-mobile`, which keeps the test ids apart. The root's
 * one click handler counts presses for the whole header by these ids.
 */
export function FeedHeader(): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  const [isOpen, setOpen] = useState(false);
  const [root, button] = [useRef<HTMLElement>(null), useRef<HTMLButtonElement>(null)];
  useLeaving(isOpen, root, button, () => setOpen(false));
  const isHere = isLocalContext();
  const visitor = useVisitor();
  // Null both while the visitor is still unknown and when they are anonymous. A guest does count
  // as a person here.
  const person = visitor && visitor.kind !== 'anonymous' ? visitor : null;
  // Called even without a person, then with undefined, since a hook can't stand behind a
  // condition.
  const { handle } = useOwnHandle(person?.id, person?.displayName);
  // Kept in the header, not in the drawer, and its dialog is drawn beside the drawer: so a sign-up
  // begun there goes on when the drawer closes.
  const steps = useAccountSteps(handle);
  // The wide controls and the drawer's get the same object, so both drive one and the same
  // sequence of steps.
  const account = { visitor, handle, steps };
  const { parts, audiences } = productEntries(isHere);
  // The id is the React key, the test id and, through `countPress`, the name under which a press
  // is counted. Changing one here can silently end the counting of that menu.
  const menus: [id: string, title: string, entries: MenuEntry[]][] = [
    ['feed-nav-support', t('feed.nav.support'), supportEntries()],
    ['feed-nav-company', t('feed.nav.company'), companyEntries()],
  ];
  // A menu without entries is left out, title included. The products are handled apart because
  // their panel has two columns, and it depends on `parts` alone.
  const filled = menus.filter(([, , entries]) => entries.length > 0);
  // The click is heard in the capture phase, on its way down. So it is counted before a control's
  // own handler runs, even if that one stops the event.
  return (
    <header ref={root} className="mk-header" onClickCapture={countPress}>
      <span className="mk-logo" data-testid="feed-nav-logo">
        <BrandWordmark homeHref={isHere ? '/app/' : '/'} homeLabel={t('gate.home', { brand: name })} />
      </span>
      <nav className="mk-nav" aria-label={t('feed.nav.menu')}>
        {parts.length > 0 && (
          <NavMenu label={t('feed.nav.products')} testId="feed-nav-products">
            <div className="mk-columns">
              <div>
                <MenuLinks entries={parts} />
              </div>
              {audiences.length > 0 && (
                <div>
                  <MenuLinks entries={audiences} />
                </div>
              )}
            </div>
          </NavMenu>
        )}
        {filled.map(([id, title, entries]) => (
          <NavMenu key={id} label={title} testId={id}>
            <MenuLinks entries={entries} />
          </NavMenu>
        ))}
      </nav>
      <div className="mk-language">
        <LanguageList testId="feed-language-dropdown" />
      </div>
      <VisitorControls {...account} />
      <button
        ref={button}
        type="button"
        className="ds-button mk-hamburger"
        aria-expanded={isOpen}
        aria-label={t('feed.nav.menu')}
        data-testid="feed-nav-hamburger"
        data-icon-only=""
        onClick={() => setOpen(!isOpen)}
      >
        {isOpen ? <X size={20} aria-hidden="true" /> : <Menu size={20} aria-hidden="true" />}
      </button>
      {isOpen && (
        <nav className="mk-drawer" aria-label={t('feed.nav.menu')}>
          {parts.length > 0 && <h2>{t('feed.nav.products')}</h2>}
          <MenuLinks entries={[...parts, ...audiences]} mark="-mobile" />
          {filled.map(([id, title, entries]) => (
            <div key={id}>
              <h2>{title}</h2>
              <MenuLinks entries={entries} mark="-mobile" />
            </div>
          ))}
          <LanguageList testId="feed-language-dropdown-mobile" />
          <DrawerAccount {...account} />
        </nav>
      )}
      {steps.node}
    </header>
  );
}

/**
 * Example: a press on the link `feed-nav-for-teaching-mobile` is counted as a click on `products`
 * with the target `for-teaching`. An id that isn't known gives null and isn't counted.
 */
function countPress({ target }: MouseEvent): void {
  // The target is often an icon or a piece of text inside the control, so the search climbs to the
  // nearest element with a test id. It takes the innermost one and looks no further out.
  const control = (target as Element).closest('[data-testid]')?.getAttribute('data-testid');
  const event = topbarEventFromTestId(control);
  if (event) trackFeedSection('topbar', event.action, event.item, event.target);
}
