// What making and serving photo links needs of the rest of the app.
import { cleanPickText, PICK_LIMITS } from '#shared/crypto/link/pick-card.ts';
import type { Team } from '#shared/teammate/records/teams.ts';
import { ask } from '../../../core/service/ask.ts';
import { session } from '../../../core/session/session.ts';
import { invitesApi } from '../../onboarding/invites/invites-api.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import { type PickJob, type PickJobs, phonePickJobs } from './jobs.ts';
import { isPickedInPage, type PickSource, phoneSources } from './sources.ts';
import { type PickTransport, webTransport } from './transport.ts';

export interface PickDeps {
  api: PickTransport;
  jobs: PickJobs;
  me(): Promise<PickSender>;
  /** The invitation, where its address has to be handed on. */
  invite(team: JoinableTeam, contact: string, kind: ContactKind): Promise<PickInvite | null>;
  /** Null when they can't be read again. */
  sourcesOf(job: Pick<PickJob, 'ids' | 'kinds'>): PickSource[] | null;
}

export interface PickInvite {
  url: string;
  /** Lets nobody in by it any more. */
  revoke(): Promise<void>;
}

export interface PickSender {
  /** The first name; empty when there is none. */
  from: string;
  /** Visitors may join it. */
  team: JoinableTeam | null;
}

export type JoinableTeam = Pick<Team, 'id' | 'name'>;
export type ContactKind = 'email' | 'phone';

export function pickDeps(photos: PhonePhotos | null): PickDeps {
  return {
    api: webTransport(),
    jobs: phonePickJobs,
    async me() {
      const { user } = session.get();
      const teams = await ask('GET /teammate/teams', {}).catch(() => []);
      return { from: firstName(user?.displayName, user?.email), team: joinableTeam(teams) };
    },
    async invite({ id }, contact, kind) {
      const { id: invite, url } =
        kind === 'email'
          ? await invitesApi().create(id, 'email', contact)
          : await invitesApi().create(id, 'link');
      return kind === 'phone' && url ? { url, revoke: () => invitesApi().revoke(invite) } : null;
    },
    sourcesOf({ ids, kinds }) {
      if (!photos?.available() || !photos.can.send() || ids.some(isPickedInPage)) return null;
      return phoneSources(
        photos,
        ids.map((id, at) => ({ id, kind: kinds[at] ?? 'photo' })),
      );
    },
  };
}

/** By which the sender introduces themselves. */
export function firstName(displayName?: string | null, email?: string | null): string {
  const [first = ''] = cleanPickText(displayName, PICK_LIMITS.fromMax).split(' ');
  if (first) return first;
  const [word = ''] = (email?.split('@')[0] ?? '')
    .replace(/[._+-]+/g, ' ')
    .trim()
    .split(/\s+/);
  return word.charAt(0).toUpperCase() + word.slice(1);
}

/** The first one that the person may invite to. */
export function joinableTeam(teams: readonly Team[]): JoinableTeam | null {
  const team = teams.find(({ kind, permissions }) => kind !== 'personal' && permissions?.['teammate-invite']);
  return team ? { id: team.id, name: team.name } : null;
}

/** Null when it is neither. */
export function contactKind(contact: string | null): ContactKind | null {
  if (!contact) return null;
  if (/^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(contact)) return 'email';
  return /^\+?[\d\s()./-]{6,24}$/.test(contact) && contact.replace(/\D/g, '').length >= 6 ? 'phone' : null;
}
