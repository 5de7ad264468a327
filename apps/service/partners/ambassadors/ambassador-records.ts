// What the service keeps of ambassadors: their applications, who was accepted, and what they have done.
import { join } from 'node:path';
import type {
  Ambassador,
  AmbassadorActivity,
  AmbassadorApplicationRequest,
} from '#shared/service/partners/ambassadors.ts';
import type { Filed } from '#shared/service/partners/applications.ts';
import type { People, Person } from '../../accounts/people.ts';
import { KeptList } from '../../serving/kept-list.ts';

/**
 * The id that the request may carry is left out, because Filed brings the application's own.
 */
export interface KeptAmbassadorApplication extends Omit<AmbassadorApplicationRequest, 'applicationId'>, Filed {
  /** The id of the person. */
  owner: string;
}

/** With the id of the person. */
export interface KeptAmbassador extends Ambassador {
  /**
   * Taken over from the application at the moment of approval.
   */
  country: string;
}

export interface KeptActivity extends AmbassadorActivity {
  ambassadorId: string;
}

export interface AmbassadorSamples {
  applications: KeptAmbassadorApplication[];
  ambassadors: KeptAmbassador[];
  activities: KeptActivity[];
}

/**
 * Three lists tied together by the id of the person: an application has it as owner, an ambassador
 * as its own id, and an activity as ambassadorId.
 */
export class AmbassadorRecords {
  readonly applications: KeptList<KeptAmbassadorApplication>;
  readonly ambassadors: KeptList<KeptAmbassador>;
  readonly activities: KeptList<KeptActivity>;

  constructor(folder: string, samples?: AmbassadorSamples) {
    // Each list has a JSON file of its own in the folder, so renaming one here would leave its
    // records behind.
    const listOf = <Item extends { id: string }>(name: string, items?: Item[]) =>
      new KeptList<Item>(join(folder, `${name}.json`), items);
    this.applications = listOf('ambassador-applications', samples?.applications);
    this.ambassadors = listOf('ambassadors', samples?.ambassadors);
    this.activities = listOf('ambassador-activities', samples?.activities);
  }

  /** Those who are ambassadors now carry the mark in their account. */
  markIn(people: People): void {
    // This has to run after each change to the ambassadors, as the account doesn't follow by
    // itself. Whoever has no record counts as REVOKED and loses the mark. Accounts that are right
    // already aren't written: a missing mark counts as false.
    for (const person of people.all) {
      const status = this.ambassadors.find(person.id)?.status ?? 'REVOKED';
      const isAmbassador = status !== 'REVOKED' && status !== 'SUSPENDED';
      if (isAmbassador !== (person.isAmbassador ?? false)) people.change(person, { isAmbassador });
    }
  }

  /**
   * Each list knows the person by another field. The mark in the account isn't touched here.
   */
  forget({ id }: Person): void {
    this.applications.removeWhere(({ owner }) => owner === id);
    this.ambassadors.removeWhere((ambassador) => ambassador.id === id);
    this.activities.removeWhere(({ ambassadorId }) => ambassadorId === id);
  }
}
