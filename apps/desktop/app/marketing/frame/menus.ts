// What the header's menus and the footer lead to.
import { ChartColumn, Folder, type LucideIcon, MessageCircle, Monitor, Pencil } from 'lucide-react';
import { outerScreenOf } from '../../accounts/outer-addresses.ts';
import { siteHost } from './site-host.ts';

/**
 * Fixed tables of links become the entries of the header's menus and the footer. All but the suite
 * parts pass through `open`, which drops a link whose page the site host doesn't list. That
 * happens at each call, not when the module loads, so the host must be installed before the first
 * drawing: until then its set of pages is empty.
 */
export interface MenuEntry {
  /** Its test id, by which presses are counted. */
  id: string;
  /**
   * May carry a query, which `open` leaves out of account.
   */
  href: string;
  /** Keys of texts. */
  title: string;
  /**
   * `MenuLinks` draws no second line where this is missing.
   */
  line?: string;
  Icon?: LucideIcon;
}

export const DESKTOP_DOWNLOAD_PATH = '/desktop';

/** The parts of the program, by the addresses at which the app opens them. */
export const SUITE_PARTS = [
  {
    id: 'chat',
    href: '/app/?view=chat',
    title: 'feed.products.chat',
    line: 'feed.products.chatLine',
    Icon: MessageCircle,
  },
  {
    id: 'drive',
    href: '/app/?view=files',
    title: 'feed.products.drive',
    line: 'feed.products.driveLine',
    Icon: Folder,
  },
  {
    id: 'editor',
    href: '/?make=doc',
    title: 'feed.products.editor',
    line: 'feed.products.editorLine',
    Icon: Pencil,
  },
  {
    id: 'data',
    href: '/app/?view=data',
    title: 'feed.products.data',
    line: 'feed.products.dataLine',
    Icon: ChartColumn,
  },
] as const;

/** Each has published pages to begin with, in the category of its name. */
export const AUDIENCES = [
  { id: 'business', title: 'feed.products.forBusiness', line: 'feed.products.forBusinessLine' },
  { id: 'teaching', title: 'feed.products.forTeachers', line: 'feed.products.forTeachersLine' },
  { id: 'teams', title: 'feed.products.forTeams', line: 'feed.products.forTeamsLine' },
  { id: 'events', title: 'feed.products.forEvents', line: 'feed.products.forEventsLine' },
] as const;

/**
 * The prefix of the id matters: `topbarEventFromTestId` reads "products" with the target "desktop"
 * out of it.
 */
const DESKTOP: MenuEntry = {
  id: 'feed-nav-product-desktop',
  href: DESKTOP_DOWNLOAD_PATH,
  title: 'feed.products.desktop',
  line: 'feed.products.desktopLine',
  Icon: Monitor,
};

const SUPPORT: MenuEntry[] = [
  { id: 'feed-nav-tutorials', href: '/tutorials', title: 'feed.nav.tutorials' },
  { id: 'feed-nav-guides', href: '/guides', title: 'feed.nav.guides' },
  { id: 'feed-nav-support-contact', href: '/support', title: 'feed.nav.contact' },
];

/**
 * Each of these ids is also a key in header-events.ts; one that is renamed here alone is no longer
 * counted.
 */
const COMPANY: MenuEntry[] = [
  { id: 'feed-nav-about', href: '/about', title: 'feed.nav.about' },
  { id: 'feed-nav-updates', href: '/updates', title: 'feed.nav.updates' },
  { id: 'feed-nav-ambassador', href: '/ambassador', title: 'feed.nav.ambassador' },
  { id: 'feed-nav-affiliate', href: '/affiliate', title: 'feed.nav.affiliate' },
  { id: 'feed-nav-contractor', href: '/contractor', title: 'feed.nav.contractor' },
];

/**
 * Guides, tutorials and updates stand in the header too, so the footer has ids of its own.
 */
const FOOTER: MenuEntry[] = [
  { id: 'feed-footer-demos', href: '/demos', title: 'feed.nav.demos' },
  { id: 'feed-footer-guides', href: '/guides', title: 'feed.nav.guides' },
  { id: 'feed-footer-tutorials', href: '/tutorials', title: 'feed.nav.tutorials' },
  { id: 'feed-footer-updates', href: '/updates', title: 'feed.nav.updates' },
  { id: 'feed-footer-privacy', href: '/privacy', title: 'feed.nav.privacy' },
  { id: 'feed-footer-terms', href: '/terms', title: 'feed.nav.terms' },
];

/** Nobody works in the app from here who works on this computer: those menus lead to public pages alone. */
export function productEntries(isOnThisComputer: boolean): { parts: MenuEntry[]; audiences: MenuEntry[] } {
  if (isOnThisComputer) return { parts: [], audiences: [] };
  // The suite parts aren't filtered, the desktop page and the audiences are. The new id has to
  // follow the spread, or the short one would win: "chat" becomes "feed-nav-product-chat", and
  // "teams" becomes "feed-nav-for-teams" with the address "/demos?category=teams".
  return {
    parts: [...SUITE_PARTS.map((part) => ({ ...part, id: `feed-nav-product-${part.id}` })), ...open([DESKTOP])],
    audiences: open(
      AUDIENCES.map((one) => ({ ...one, id: `feed-nav-for-${one.id}`, href: `/demos?category=${one.id}` })),
    ),
  };
}

export const supportEntries = (): MenuEntry[] => open(SUPPORT);
export const companyEntries = (): MenuEntry[] => open(COMPANY);
export const footerEntries = (): MenuEntry[] => open(FOOTER);

/** Those whose page opens in this window. */
function open(entries: MenuEntry[]): MenuEntry[] {
  const { pages } = siteHost();
  return entries.filter(({ href }) => {
    // Without its query, "/demos?category=teams" is looked up as "/demos". `split` gives at least
    // one piece, hence the assertion.
    const page = outerScreenOf(href.split('?')[0]!);
    // An address that belongs to no outer screen is dropped like one that the host doesn't open.
    return page !== null && pages.has(page);
  });
}
