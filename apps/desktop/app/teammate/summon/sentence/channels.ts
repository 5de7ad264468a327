// The ways by which a sentence can send a file.

/** "tiravel" goes sealed from computer to computer; "share" is whatever the system offers. */
export type SendChannel = 'messages' | 'mail' | 'airdrop' | 'tiravel' | 'share';

const WORDS: readonly [SendChannel, string][] = [
  ['messages', 'message|messages|imessage|imessages|sms|text|texts|tin nhắn'],
  ['mail', 'email|e-mail|mail|gmail|thư'],
  ['airdrop', 'airdrop|air drop'],
  ['tiravel', 'tiravel'],
  ['share', 'whatsapp|telegram|slack|signal|zalo|messenger|discord|teams'],
];

const CHANNELS = new Map(
  WORDS.flatMap(([channel, words]) => words.split('|').map((word) => [word, channel] as const)),
);

/** As a pattern's choice, the longest first. */
export const CHANNEL_WORDS = [...CHANNELS.keys()].sort((a, b) => b.length - a.length).join('|');

export function channelOf(word: string): SendChannel | null {
  const bare = word
    .toLowerCase()
    .replace(/[.!?]+$/, '')
    .trim();
  return CHANNELS.get(bare.normalize('NFC')) ?? null;
}

const VERBS: Readonly<Record<string, SendChannel>> = {
  email: 'mail',
  mail: 'mail',
  text: 'messages',
  message: 'messages',
  airdrop: 'airdrop',
};

/** "Email the lease to Ben" names a channel, too. */
export function channelOfVerb(verb: string): SendChannel | null {
  const bare = verb.toLowerCase().replace('e-mail', 'email');
  return Object.hasOwn(VERBS, bare) ? VERBS[bare]! : null;
}
