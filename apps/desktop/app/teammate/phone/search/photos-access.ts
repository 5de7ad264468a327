// The phone's photos and videos, as the page reaches them.
import type { PhoneBridge, PhoneCapabilities, PhoneFile } from '../native/capabilities.ts';
import type { PhoneAskWire, PhoneHit, PhoneMediaItem, PhoneMediaStatus } from '../native/photo-records.ts';
import { type PhoneMediaInfo, readInfo, readItem } from './photo-info.ts';

export type PhonePhotos = ReturnType<typeof phonePhotos>;

/** Each fails as the phone's program does. */
export function phonePhotos({ has, call }: PhoneBridge) {
  return {
    available: (): boolean => has('photos.search') && has('photos.status'),
    can: {
      /** The search reads filters. */
      ask: (): boolean => has('photos.ask'),
      send: (): boolean => has('photos.export'),
      /** It tells what it has understood of them. */
      understood: (): boolean => has('photos.understood'),
      /** The viewer has a button for what is known of an item. */
      info: (): boolean => has('photos.info'),
    },
    status: (): Promise<PhoneMediaStatus> => call('photos.status', null),
    /** Asks the person. */
    authorize: (): Promise<PhoneMediaStatus> => call('photos.authorize', null),
    async search(text: string, max: number, ask?: PhoneAskWire): Promise<PhoneHit[]> {
      const hits = (await call('photos.search', { text, max, ...(ask && { ask }) }))?.hits;
      return Array.isArray(hits) ? hits : [];
    },
    async understood(which: PhoneCapabilities['photos.understood']['takes']): Promise<PhoneMediaItem[]> {
      const items = (await call('photos.understood', which))?.items;
      return Array.isArray(items) ? items.flatMap((item) => readItem(item) ?? []) : [];
    },
    /** A JPEG in base64; empty when there is none. */
    thumb: async (id: string, options: { size?: 'large'; px?: number } = {}): Promise<string> =>
      (await call('photos.thumb', { id, ...options }))?.dataBase64 ?? '',
    export: (id: string, maxMb?: number): Promise<PhoneFile> =>
      call('photos.export', { id, ...(maxMb !== undefined && { maxMb }) }),
    info: async (id: string): Promise<PhoneMediaInfo | null> => readInfo(await call('photos.info', { id })),
    /** Answers when the viewer has closed, if that is waited for. */
    open: (
      id: string,
      atS?: number | null,
      options: { waitClose?: boolean; info?: string } = {},
    ): Promise<PhoneCapabilities['photos.open']['answers']> =>
      call('photos.open', { id, ...(atS !== null && atS !== undefined && { atS }), ...options }),
  };
}
