// The service's side of the teammate: it carries asks and sealed values between people's devices, and can open none. This
// file only joins its routes, each of which is typed by the list in `shared/teammate/routes.ts`.
import type { Area, World } from '../serving/area.ts';
import { alertRoutes } from './alerts.ts';
import { askRoutes } from './asks.ts';
import { blockRoutes } from './blocks.ts';
import { connectionRoutes } from './connections.ts';
import { deliveryRoutes } from './deliveries.ts';
import { deviceRoutes } from './devices.ts';
import { endAsksOfLeavers } from './ended-asks.ts';
import { giftRoutes } from './gifts.ts';
import { growRoutes } from './grow.ts';
import { inviteRoutes } from './invites.ts';
import { ownAccountRoutes } from './own-account.ts';
import { pairingRoutes } from './pairings.ts';
import { passkeyRoutes } from './passkeys.ts';
import { peopleRoutes } from './people.ts';
import { phoneRoutes } from './phone.ts';
import { photoLinkRoutes } from './photo-links/photo-link-routes.ts';
import { ruleNoteRoutes } from './rule-notes.ts';
import { sampleDriveRoutes } from './sample-drive.ts';
import { teamNews } from './team-news.ts';
import { type TeammateStore, teammateStoreOf } from './teammate-store.ts';
import { teamRoutes } from './teams.ts';
import { trustRoutes } from './trust.ts';

/** What each of its tables is given. */
export interface TeammateWorld extends World {
  store: TeammateStore;
}

export function teammateArea(world: World): Area {
  const teammate: TeammateWorld = {
    ...world,
    store: teammateStoreOf(world),
  };
  const phone = phoneRoutes(teammate);
  const isGift = (askId: unknown) => teammate.store.asks.value.some((ask) => ask.gift && ask.id === askId);
  teammate.tellTeammate = (userId, type, data) => {
    // Whoever gets it hears of it as of an ask of their own, and looks for nothing.
    const gift = type === 'update' && isGift(data.askId);
    world.tellTeammate(userId, type, gift ? { ...data, gift } : data);
    if (type === 'update' && data.sealed) phone.tellPhones(userId, String(data.targetId));
  };
  const tellNews = teamNews(teammate);
  const endAsks = endAsksOfLeavers(teammate);
  return {
    routes: {
      ...phone.routes,
      ...trustRoutes(teammate),
      ...pairingRoutes(teammate),
      ...passkeyRoutes(teammate),
      ...ownAccountRoutes(teammate),
      ...deviceRoutes(teammate),
      ...peopleRoutes(teammate),
      ...alertRoutes(teammate),
      ...askRoutes(teammate),
      ...blockRoutes(teammate),
      ...connectionRoutes(teammate),
      ...deliveryRoutes(teammate),
      ...giftRoutes(teammate),
      ...growRoutes(teammate),
      ...inviteRoutes(teammate),
      ...photoLinkRoutes(teammate),
      ...ruleNoteRoutes(teammate),
      ...sampleDriveRoutes(),
      ...teamRoutes(teammate),
    },
    afterCall() {
      tellNews();
      endAsks();
    },
  };
}
