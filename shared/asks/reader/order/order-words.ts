// The words by which an ask says which of several files is meant.

import type { SortOrder } from '../../records/ask-reading.ts';
import { EN_DAYS, EN_MONTHS } from '../../time/english-times.ts';
import { PICTURED, phraseSet, TIMED, type WordSet, wordSet } from '../ask-words.ts';
import type { ClosedField } from '../attributes/closed.ts';

/**
 * Ties each superlative to what is sorted by and which end comes first: "desc" puts the latest,
 * largest or longest at the front.
 */
export const ORDER_WORDS: readonly {
  field: ClosedField;
  by: 'date' | 'size' | 'duration';
  dir: SortOrder['dir'];
}[] = [
  { field: 'newest', by: 'date', dir: 'desc' },
  { field: 'oldest', by: 'date', dir: 'asc' },
  { field: 'biggest', by: 'size', dir: 'desc' },
  { field: 'smallest', by: 'size', dir: 'asc' },
  { field: 'longest', by: 'duration', dir: 'desc' },
  { field: 'shortest', by: 'duration', dir: 'asc' },
];

export const NEWEST_WORDS = wordSet('latest newest last recent current');
/** What can have happened to a file. */
export const STATE_WORDS = wordSet(
  'signed final approved paid sent draft edited revised expired cancelled canceled rejected stamped notarized translated redacted original submitted',
);
/** Stand for a file that was spoken of. */
export const ONE_WORDS = wordSet('one ones version versions copy');

/**
 * Turns each list of names around, so that a word leads to its device. Names are stored as
 * written, without folding, so they must already have the form of a folded token. A name listed
 * under two devices would go to the later one.
 */
const named = (devices: Readonly<Record<string, string>>): ReadonlyMap<string, string> =>
  new Map(
    Object.entries(devices).flatMap(([id, names]) =>
      names.split('|').map((name): [string, string] => [name, id]),
    ),
  );

/**
 * Single words only: readDevice looks up one token at a time, so a name with a space would not be
 * found.
 */
export const DEVICES = named({
  phone: 'phone|phones|iphone|android|smartphone|cellphone|cell|mobile|galaxy|pixel',
  camera: 'camera|dslr|canon|nikon|polaroid|camcorder',
  gopro: 'gopro',
  drone: 'drone',
  tablet: 'tablet|ipad',
  laptop: 'laptop|macbook|chromebook',
  computer: 'computer|pc|desktop|mac|imac',
  scanner: 'scanner',
  watch: 'smartwatch',
});
/**
 * Written without marks and with at most two words, as vietnameseDevice looks up a pair of folded
 * tokens and then a single one.
 */
export const DEVICES_VI = named({
  phone: 'dien thoai|dt|dtdd',
  camera: 'may anh|may quay|may chup',
  laptop: 'may laptop',
  computer: 'may tinh',
  tablet: 'may bang',
  scanner: 'may scan|may quet',
  drone: 'flycam|may bay',
});

/**
 * A phone or camera in an English ask is read only after one of these, with "my", "the" or "our"
 * allowed between.
 */
export const DEVICE_FRAME = wordSet('on with from by using off via in');
/**
 * "Quay" counts only before "bang", and "bang" only where it was typed as "bằng"; vietnameseDevice
 * checks both.
 */
export const DEVICE_FRAME_VI = wordSet('chup quay bang tren tu luu');
/** Times and the like, which may follow a device without making a part of it of something else. */
export const DEVICE_AFTER: WordSet = new Set([
  ...wordSet(
    'yesterday today tonight taken made saved stored last during while earlier lately recently longer bigger shorter smaller',
  ),
  ...EN_MONTHS.keys(),
  ...EN_DAYS.keys(),
]);

/**
 * Words of sound are removed, so that "drone podcast" doesn't pass for a picture made by a drone.
 */
export const PICTURE_WORDS: WordSet = new Set(
  [...PICTURED, ...TIMED].filter((word) => !/^(?:audio|song|podcast)/.test(word)),
);

/**
 * readVia returns the word as it stands here, so "insta" and "instagram" come back as different
 * values.
 */
export const VIA_APPS = wordSet(
  'whatsapp telegram messenger zalo signal slack viber wechat instagram insta facebook discord teams skype snapchat gmail outlook imessage airdrop dropbox kakaotalk email e-mail mail',
);
/**
 * After an app, these make it part of a name: "from whatsapp group" says nothing of how a file
 * came, and readVia passes over it.
 */
export const CHAT_WORDS = wordSet(
  'chat chats group groups conversation conversations thread threads history backup call calls',
);
/** Who may have sent something. */
export const SENDERS = phraseSet('people|someone|somebody|they|that|who|friends|he|she');
