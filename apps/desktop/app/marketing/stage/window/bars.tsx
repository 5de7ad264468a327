// What stands around every scene: the bar above and the rail beside it.
import { Bell, ChevronDown, ChevronRight, Cloud, Database, Folder, Pen, Plus, Search } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { AgentGlyph } from '../../../core/kit/marks/agent-glyph.tsx';
import { BrandWordmark } from '../../../core/kit/marks/wordmark.tsx';
import type { Translate } from '../../../core/words/translate.ts';

/**
 * Draws the frame that the scenes share: the bar with logo and crumbs, the rail with the current
 * place marked, and the share control with its menu. Each scene passes the crumbs and the place,
 * and the editor also puts its share control into the bar as a child. These are pictures of
 * controls, with no handlers and no state. The `data-at` names are how the window finds where to
 * put its drawn pointer, so they must agree with the cursor names used in the demos.
 */
const SAMPLE_PERSON = 'AS';
/**
 * Spread into the icons here to give them one stroke width and hide them from screen readers; the
 * size is set at each use.
 */
const ICON = { strokeWidth: 1.8, 'aria-hidden': true } as const;

export function Logo(): ReactNode {
  return (
    <span className="stg-logo">
      <img src="/favicon.svg" width={22} height={22} alt="" />
      <BrandWordmark />
    </span>
  );
}

export interface RailProps {
  t: Translate;
  /**
   * Compared with 'chat', 'files' and 'data'. Another string is accepted by the type but marks no
   * entry.
   */
  place: string;
  /** It begins below the bar of the editor. */
  under?: boolean;
}

export function Rail({ t, place, under }: RailProps): ReactNode {
  // False is turned into undefined so that React leaves the attribute out; as `data-under="false"`
  // it would still match a selector that only asks whether the attribute is there. The other data
  // flags do the same.
  return (
    <div className="stg-rail" data-under={under || undefined}>
      <span className="stg-badge">{SAMPLE_PERSON}</span>
      <span className="stg-create" data-at="create">
        <Plus size={22} {...ICON} />
        <small>{t('overlay.create')}</small>
      </span>
      <hr />
      <span data-at="rail-chat" data-on={place === 'chat' || undefined}>
        <AgentGlyph size={20} />
        <small>{t('chat.rail')}</small>
      </span>
      <span data-on={place === 'files' || undefined}>
        <Folder size={20} {...ICON} />
        <small>{t('nav.files')}</small>
      </span>
      <span data-on={place === 'data' || undefined}>
        <Database size={20} {...ICON} />
        <small>{t('nav.data')}</small>
      </span>
    </div>
  );
}

export interface TopBarProps {
  t: Translate;
  crumbs: readonly string[];
  /** The bar over an open page. */
  saved?: boolean;
  /**
   * Stands after the gap and before the search; the editor puts its live mark and share control
   * here.
   */
  children?: ReactNode;
}

export function TopBar({ t, crumbs, saved, children }: TopBarProps): ReactNode {
  // Crumbs are keyed by position, so two may have the same text. A chevron precedes each one but
  // the first: two crumbs get one chevron, and the second is marked last. `saved` adds the pen and
  // the save status, and also shrinks the search field to a bare icon.
  return (
    <div className="stg-top">
      <Logo />
      {crumbs.map((crumb, index) => (
        <Fragment key={index}>
          {index > 0 && <ChevronRight className="stg-chevron" size={16} {...ICON} />}
          <span className="stg-crumb" data-last={index === crumbs.length - 1 || undefined}>
            {crumb}
          </span>
        </Fragment>
      ))}
      {saved && (
        <>
          <Pen size={16} {...ICON} />
          <span className="stg-saved">
            <Cloud size={16} {...ICON} />
            <small>{t('saveStatus.saved')}</small>
          </span>
        </>
      )}
      <span className="stg-gap" />
      {children}
      {saved ? (
        <Search size={20} {...ICON} />
      ) : (
        <span className="stg-search">
          <Search size={18} {...ICON} />
          <small>{t('search.placeholder')}</small>
        </span>
      )}
      <Bell size={20} {...ICON} />
      <span className="stg-face">{SAMPLE_PERSON}</span>
    </div>
  );
}

/** Leads to those who read the page, and to what they have answered. */
export function ShareControl({ t, isOpen }: { t: Translate; isOpen: boolean }): ReactNode {
  // The 'resp-view' entry exists only while the menu is open. A pointer sent there earlier finds
  // no target and stays where it was.
  return (
    <span className="stg-share" data-at="responses">
      {t('tree.share')}
      <ChevronDown size={16} {...ICON} />
      {isOpen && (
        <span className="stg-menu">
          <span>{t('tree.publish')}</span>
          <span data-at="resp-view" data-active>
            {t('drive.responses')}
          </span>
        </span>
      )}
    </span>
  );
}
