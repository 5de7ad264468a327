// What each area of the teammate adds to its screen: a line here. What isn't drawn at once is best loaded later, by
// `lazyNamed`, made once out here.
import { lazyNamed } from '../core/host/lazy-named.ts';
import { WowArrival } from './companion/arrivals/wow-arrival.tsx';
import { WowLayer } from './companion/arrivals/wow-layer.tsx';
import { CompanionPill, MenubarLayer } from './companion/pill/owner-pill.tsx';
import { teammateMoments } from './companion/sensory/teammate-moments.ts';
import { DemoDoor, DemoLayer } from './demo/frame/demo-door.tsx';
import { learnReview } from './learning/learn-bridge.ts';
import { LearnItem } from './learning/learn-item.tsx';
import { LearnLayer } from './learning/learn-layer.ts';
import { learnItems } from './learning/paused-items.ts';
import { OnboardLayer } from './onboarding/layer/onboard-layer.tsx';
import { OnboardRailFooter } from './onboarding/setup/rail-footer.tsx';
import { PhoneLayerDoor, PhoneRecentDoor, PhoneSetupDoor } from './phone/phone-doors.tsx';
import { PickDoor, PickLayer } from './phone/pick/pick-layer.tsx';
import { usePhoneMediaGate } from './phone/search/media-gate.ts';
import { PhotoTargets } from './phone/section/send-targets.ts';
import { AutoNote } from './rules/cards/auto-note.tsx';
import { ThreadItem } from './rules/cards/thread-item.tsx';
import { threadItems } from './rules/cards/thread-items.ts';
import { ComposerWait } from './rules/layer/composer-wait.tsx';
import { personMenu } from './rules/layer/person-menu.tsx';
import { RulesLayer } from './rules/layer/rules-layer.tsx';
import { noteRememberable } from './rules/remember/remember-store.ts';
import { interceptAsk, looksLikeStandingRule } from './rules/said/intercept.ts';
import { repeatAsks } from './rules/words/repeats.ts';
import { SettingsLayer } from './settings/settings-layer.tsx';
import { aboutPerson } from './settings/teams/person-menu.tsx';
import { RailHead } from './settings/teams/rail-head.tsx';
import { sourcesExtItems } from './sources/card/after-look.ts';
import { RegistryItem } from './sources/card/registry-item.tsx';
import { FoldersDoor } from './summon/folders/folders-door.tsx';
import { HomeDoor } from './summon/opening/home-page.tsx';
import { SummonDoor, SummonLayer } from './summon/opening/summon-layer.tsx';
import type { W3Extension } from './thread/extensions/extension.ts';
import { registerExtension } from './thread/extensions/registry.ts';

/**
 * The string names the export that is wanted from the module, so the two have to be renamed
 * together. It fills the newAsk slot of 'learning', whose layer is imported directly.
 */
const NewAskSlot = lazyNamed(() => import('./learning/holder/new-ask-slot.tsx'), 'NewAskSlot');

/**
 * Fills the share slot of 'folders'. The door of that area is imported directly, while this sheet
 * and the search below are fetched on their own.
 */
const ShareSheet = lazyNamed(() => import('./summon/folders/sharing/share-sheet.tsx'), 'ShareSheet');

/**
 * The list items of 'sources' are imported directly; only its panel, in the slot named elsewhere,
 * is loaded later.
 */
const SourcesDockPanel = lazyNamed(() => import('./sources/card/dock-panel.tsx'), 'SourcesDockPanel');

const MineSearch = lazyNamed(() => import('./summon/mine-search/mine-search.tsx'), 'MineSearch');

/**
 * These two are the drawn parts of phoneMedia. The gate beside them is a hook and is imported
 * directly: a hook must be there to be called in the same order on each render, so it can't be
 * wrapped in a lazy component.
 */
const PhoneMediaSection = lazyNamed(() => import('./phone/section/media-section.tsx'), 'PhoneMediaSection');
const PhonePhotosStripBefore = lazyNamed(
  () => import('./phone/section/photos-strip-before.tsx'),
  'PhonePhotosStripBefore',
);

/**
 * Pairs in an array rather than an object keep the order plain, and it is the order of
 * registration. Several areas name the same slot: railHead is filled by companion, settings and
 * phone, railFoot by summon, phone, demo, onboarding and folders, composer by rules and
 * photoLinks. Rules, learning and sources each bring threadItems together with the ThreadItem for
 * them, so keep such a pair in one entry. An area gives only the parts it has; 'folders' has no
 * Layer, for instance.
 */
const AREAS: [area: string, extension: W3Extension][] = [
  // A letter typed right after its key must find the line: it is there with the screen.
  ['summon', { Layer: SummonLayer, slots: { header: SummonDoor, railFoot: HomeDoor } }],
  [
    'rules',
    {
      Layer: RulesLayer,
      ThreadItem,
      threadItems,
      interceptAsk,
      // The check returns an object, which would be truthy whatever it found; only its isRule
      // answers the question asked here.
      readsAsRule: (words) => looksLikeStandingRule(words).isRule,
      repeatAsks,
      noteRememberable,
      AutoNote,
      personMenu,
      slots: { composer: ComposerWait },
    },
  ],
  [
    'learning',
    {
      Layer: LearnLayer,
      ThreadItem: LearnItem,
      threadItems: learnItems,
      recordReview: learnReview,
      slots: { newAsk: NewAskSlot },
    },
  ],
  ['arrivals', { Layer: WowLayer, Arrival: WowArrival }],
  ['companion', { Layer: MenubarLayer, moments: teammateMoments, slots: { railHead: CompanionPill } }],
  ['settings', { Layer: SettingsLayer, personMenu: aboutPerson, slots: { railHead: RailHead } }],
  ['phone', { Layer: PhoneLayerDoor, slots: { railHead: PhoneRecentDoor, railFoot: PhoneSetupDoor } }],
  [
    'phonePhotos',
    {
      Layer: PhotoTargets,
      phoneMedia: {
        useGate: usePhoneMediaGate,
        Section: PhoneMediaSection,
        Before: PhonePhotosStripBefore,
      },
    },
  ],
  ['photoLinks', { Layer: PickLayer, slots: { composer: PickDoor } }],
  [
    'sources',
    { threadItems: sourcesExtItems, ThreadItem: RegistryItem, slots: { elsewhere: SourcesDockPanel } },
  ],
  ['demo', { Layer: DemoLayer, slots: { railFoot: DemoDoor } }],
  ['onboarding', { Layer: OnboardLayer, slots: { railFoot: OnboardRailFooter } }],
  ['folders', { slots: { railFoot: FoldersDoor, share: ShareSheet, mineSearch: MineSearch } }],
];

/** Before the screen is first drawn. */
export function registerAreas(): void {
  // Until this loop has run, no entry of the list is registered, since importing the module merely
  // builds it. Entries are registered one after the other, from summon to folders, under the name
  // that stands first in the pair.
  for (const [area, extension] of AREAS) registerExtension(area, extension);
}
