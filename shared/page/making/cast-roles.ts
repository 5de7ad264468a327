// Who speaks with which voice in a script that is read aloud.

export const AUDIO_SPEAKER_VOICES = ['woman', 'man', 'girl', 'boy'] as const;
export type SpeakerVoice = (typeof AUDIO_SPEAKER_VOICES)[number];

export interface CastMember {
  name: string;
  voice: SpeakerVoice;
}

/** How many different voices of each kind there are. */
const VOICES: Record<SpeakerVoice, number> = { woman: 3, man: 3, girl: 2, boy: 2 };

/**
 * A role such as "woman-2" for each member, by the name in lower case. Members of one kind take its voices in turn; of
 * two with the same name the later one counts.
 */
export function castRoles(cast: readonly CastMember[], sizes = VOICES): Record<string, string> {
  const roles: Record<string, string> = Object.create(null);
  const met: Partial<Record<SpeakerVoice, number>> = {};
  for (const { name, voice } of cast) {
    const nth = met[voice] ?? 0;
    met[voice] = nth + 1;
    roles[name.toLowerCase()] = `${voice}-${(nth % sizes[voice]) + 1}`;
  }
  return roles;
}
