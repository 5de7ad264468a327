// What a press in the header of the public pages counts as. Controls are told apart by their test ids.

export interface HeaderEvent {
  item: string;
  action: 'open' | 'click';
  target?: string;
}

/** Null for a control that isn't counted. The narrow header's count like those of the wide one. */
export function topbarEventFromTestId(testId: string | null | undefined): HeaderEvent | null {
  const id = testId?.replace(/-mobile$/, '') ?? '';
  if (Object.hasOwn(OPENED, id)) return { item: OPENED[id]!, action: 'open' };
  if (Object.hasOwn(CLICKED, id)) return { item: CLICKED[id]!, action: 'click' };
  if (Object.hasOwn(ENTRIES, id)) return { item: ENTRIES[id]!, action: 'click', target: lastWord(id) };
  const [, isAudience, product] = /^feed-nav-(?:product-|(for-))([a-z\d-]+)$/.exec(id) ?? [];
  return product ? { item: 'products', action: 'click', target: (isAudience ?? '') + product } : null;
}

const OPENED: Record<string, string> = {
  'feed-nav-hamburger': 'menu',
  'feed-nav-products': 'products',
  'feed-nav-support': 'support',
  'feed-nav-company': 'company',
  'feed-language-dropdown': 'language',
};

const CLICKED: Record<string, string> = {
  'feed-nav-logo': 'logo',
  'feed-nav-login': 'login',
  'feed-guest-login': 'login',
  'feed-nav-signup': 'signup',
  'feed-guest-signup': 'signup',
  'feed-header-user': 'account',
  'feed-open-editor': 'editor',
};

/** The menus that these stand in. */
const ENTRIES: Record<string, string> = {
  'feed-nav-support-contact': 'support',
  'feed-nav-tutorials': 'support',
  'feed-nav-about': 'company',
  'feed-nav-updates': 'company',
  'feed-nav-ambassador': 'company',
  'feed-nav-affiliate': 'company',
  'feed-nav-contractor': 'company',
};

function lastWord(id: string): string {
  return id.slice(id.lastIndexOf('-') + 1);
}
