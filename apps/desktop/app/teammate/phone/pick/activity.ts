// What has happened to one's photo links: who has asked for which photos, and which originals are still to be sent.
import { linkUrlFromBase } from '#shared/crypto/link/link-key.ts';
import { openPickCard, openPickNote, type PickCard } from '#shared/crypto/link/pick-card.ts';
import type { PickLinkView, PickRequestView } from '#shared/teammate/records/photo-links.ts';

export interface PickLinkActivity
  extends Pick<PickLinkView, 'id' | 'mode' | 'count' | 'originals' | 'opens' | 'expiresAt'> {
  /** Null without the link's key, and so is the card. */
  url: string | null;
  card: PickCard | null;
  requests: PickRequestActivity[];
  /** How many requests wait for a decision. */
  waiting: number;
  /** How many originals others have fetched. */
  taken: number;
  /** The photos whose originals are still to be sent. */
  owed: number[];
}

export interface PickRequestActivity extends Omit<PickRequestView, 'note'> {
  name: string | null;
  contact: string | null;
  /** They would like to join the sender's team. */
  join: boolean;
}

export function pickActivity(
  views: readonly PickLinkView[],
  keys: ReadonlyMap<string, Uint8Array>,
): PickLinkActivity[] {
  return views.map(({ base, card, requests, ...view }) => {
    const key = keys.get(view.id);
    const approved = requests.filter(({ status }) => status === 'approved');
    const wanted =
      view.mode === 'open'
        ? Array.from({ length: view.count }, (_, index) => index)
        : approved.flatMap(({ items }) => items);
    return {
      ...view,
      url: key ? linkUrlFromBase(base, view.id, key) : null,
      card: key ? openPickCard(key, card) : null,
      requests: requests.map(({ note, ...request }) => {
        const opened = key && note ? openPickNote(key, note) : null;
        return {
          ...request,
          name: opened?.name ?? null,
          contact: opened?.contact ?? null,
          join: opened?.join ?? false,
        };
      }),
      waiting: requests.filter(({ status }) => status === 'pending').length,
      taken: approved.reduce((sum, { taken }) => sum + taken, 0),
      owed: [...new Set(wanted)]
        .filter((index) => !view.originals.includes(index))
        .sort((one, other) => one - other),
    };
  });
}
