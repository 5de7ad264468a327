// What each person wants to be told of.
import type { AccountRoutes, TeammateAlerts } from '#shared/teammate/routes.ts';
import { type RoutesFor, signedIn } from '../serving/area.ts';
import type { TeammateWorld } from './teammate-area.ts';
import type { TeammateStore } from './teammate-store.ts';

/**
 * Keeps which alerts each person wants, with `FIRST` standing in until they change one. Reading
 * goes through `alertsOf`, and the PATCH route lays the sent switches over that result and stores
 * the whole.
 */
const FIRST: TeammateAlerts = { askedMe: true, fileArrived: true, missedAskEmail: true };

type AlertRoutes = Pick<AccountRoutes, 'GET /teammate/alerts' | 'PATCH /teammate/alerts'>;

export function alertsOf({ alerts }: TeammateStore, personId: string): TeammateAlerts {
  return alerts.value[personId] ?? FIRST;
}

export function alertRoutes({ store }: TeammateWorld): RoutesFor<AlertRoutes> {
  const { alerts } = store;
  const of = (personId: string): TeammateAlerts => alertsOf(store, personId);
  return {
    'GET /teammate/alerts': signedIn(({ person }) => of(person.id)),
    'PATCH /teammate/alerts': signedIn(async ({ person, json }) => {
      const asked = await json();
      // A copy, since `of` may return `FIRST` itself, and a change to that would reach everybody
      // without a choice of their own.
      const next = { ...of(person.id) };
      for (const name of Object.keys(FIRST) as (keyof TeammateAlerts)[]) {
        const isOn = asked[name];
        // A missing or non-boolean value leaves the switch as it was.
        if (typeof isOn === 'boolean') next[name] = isOn;
      }
      alerts.value[person.id] = next;
      alerts.keep();
      return { success: true };
    }),
  };
}
