// What the sample studio has been talking about.
import { EVERYONE } from '#shared/service/posts.ts';
import type { StoredPost } from './kept-posts.ts';

/**
 * Milliseconds, as Date.now() counts them, so that an age can be taken straight from the time.
 */
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const EVERYBODY = [{ id: EVERYONE, label: EVERYONE }];
const ADA = { id: 'ada', label: 'Ada Lindqvist' };
const BEN = { id: 'ben', label: 'Ben Okafor' };
const DANA = { id: 'dana', label: 'Dana Novak' };

type Sample = [age: number, author: string, body: string, more?: Partial<StoredPost>];

/**
 * The youngest comes first. A post's place in this list becomes part of its id, so one put in the
 * middle shifts the ids of those after it. The label of a mention is the text that follows the @
 * in the body.
 */
const SAMPLES: Sample[] = [
  [4 * MINUTE, 'ben', 'The posters are back from the printer. They smell of ink and look *splendid*.'],
  [
    50 * MINUTE,
    'dana',
    '@Ada Lindqvist the harbour master says yes to the evening opening, if we are off the quay by ten.',
    { mentions: [ADA] },
  ],
  [
    3 * HOUR,
    'ada',
    'This is the stall by the steps. What do you think of the awning?',
    { media: [{ path: 'Spring fair/media/stall.svg', mimeType: 'image/svg+xml', mediaType: 'image' }] },
  ],
  [
    8 * HOUR,
    'ada',
    '@Ben Okafor @Dana Novak could one of you call the band today?\nTheir number is in the plan.',
    { mentions: [BEN, DANA] },
  ],
  [26 * HOUR, 'ben', 'Called them. They play from six to eight, and they bring their own lights.'],
  [
    3 * DAY,
    'dana',
    'The weather for that weekend: https://example.com/weather/harbour. **Dry**, with a little wind.',
  ],
  [
    5 * DAY,
    'ada',
    '@everyone the fair is on the *second* weekend of May. Please keep the Friday before it free for setting up.',
    { mentions: EVERYBODY, pinned: true },
  ],
  [9 * DAY, 'ben', 'Hello! I take care of the stalls this year. Ask me anything.'],
];

/**
 * Ages count back from now, so the posts look equally fresh on whatever day they are made: at
 * 12:00 the first gets 11:56 and the id post-sample-0. What a sample brings itself is spread last,
 * and so wins over the empty lists and the false.
 */
export function samplePosts(now = Date.now()): StoredPost[] {
  return SAMPLES.map(([age, author, body, more], place) => ({
    id: `post-sample-${place}`,
    author,
    body,
    mentions: [],
    media: [],
    pinned: false,
    createdAt: new Date(now - age).toISOString(),
    ...more,
  }));
}
