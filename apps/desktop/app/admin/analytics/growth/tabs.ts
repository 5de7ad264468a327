// The sheets that are tabs of the growth section, and moving from one to the next.
import { addressQuery, editQuery, pushAddress } from '../../../core/address/address-bar.ts';
import { SHARED_KEYS } from '../sheet/sheet-address.ts';

export const TAB_GROUPS = {
  Growth: {
    overview: 'Overview',
    'auth-flow': 'Signing in',
    feed: 'Feed',
    desktop: 'Desktop',
  },
  Making: {
    chat: 'Chat',
    'create-flows': 'Create flows',
    generations: 'Generations',
    explainers: 'Explainers',
    'page-editing': 'Page editing',
    responses: 'Responses',
  },
  Teammate: {
    teammate: 'Funnel',
    'teammate-pilot': 'Pilot teams',
    'teammate-usage': 'Usage',
    'teammate-ads': 'Ads',
    'teammate-week2': 'Week two',
  },
} as const;

type Group = (typeof TAB_GROUPS)[keyof typeof TAB_GROUPS];
type KeyOf<One> = One extends unknown ? keyof One : never;
export type GrowthTab = KeyOf<Group>;

const FIRST: GrowthTab = 'overview';
const TABS = Object.values(TAB_GROUPS).flatMap((tabs) => Object.keys(tabs)) as GrowthTab[];

/** The one that the address names, or the first. */
export function shownTab(): GrowthTab {
  const named = addressQuery().get('tab');
  return TABS.find((tab) => tab === named) ?? FIRST;
}

/** One step of the history. The days, the people and the country stay; what else the address says is the last tab's. */
export function openTab(tab: GrowthTab): void {
  editQuery(
    (params) => {
      for (const key of [...params.keys()]) if (!SHARED_KEYS.includes(key)) params.delete(key);
      if (tab !== FIRST) params.set('tab', tab);
      return true;
    },
    undefined,
    pushAddress,
  );
}
