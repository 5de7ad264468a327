// What the person has said about a video. Whatever isn't known here is left out, and long texts are cut.

import type { IntakeQuestion } from '#shared/service/intake.ts';
import {
  isVideoLengthChoiceId,
  isVideoTypeId,
  isVideoVoiceChoiceId,
  VIDEO_LENGTH_QID,
  VIDEO_TYPE_QID,
  VIDEO_VOICE_QID,
} from '#shared/service/video-questions.ts';
import { oneLine } from '#shared/text/one-line.ts';

/**
 * Gathers what is known about a video from three sources: choices by question id, values settled
 * by the service, and typed text. A pick goes before a settled value; ids are then checked against
 * the known choices, typed words are trimmed and cut, and empty results are removed, so a missing
 * field means "not known". Apart from that, question texts are translated where they bring keys.
 */
export interface KindPicks {
  /** By the question's id. */
  picked: Record<string, string | undefined>;
  /** What the service has settled without asking. */
  settled: Record<string, string | undefined>;
  /** What was typed for a question. */
  textOf(questionId: string): string;
  note: string;
}

/**
 * `voice` and `voiceNote` exclude each other: a voice is either a known id or described in words.
 */
export interface VideoAnswers {
  length?: string;
  voice?: string;
  /** The wanted voice in the person's words. */
  voiceNote?: string;
  type?: string;
  audience?: string;
  topic?: string;
}

/**
 * The order is the priority, as the first id with text supplies the audience.
 */
const AUDIENCE_QIDS = ['audience', 'grade', 'gradelevel', 'grades'];
const MOST = { voiceNote: 200, audience: 80, topic: 600 };

export function videoKindAnswers(given: KindPicks): VideoAnswers {
  const { picked, settled, textOf } = given;
  // Only a missing pick falls back to the settled value. A pick that is present but unknown is
  // dropped later and doesn't bring the settled one back.
  const length = picked[VIDEO_LENGTH_QID] ?? settled.length;
  const voice = picked[VIDEO_VOICE_QID] ?? settled.voice;
  const type = picked[VIDEO_TYPE_QID] ?? settled.type ?? settled[VIDEO_TYPE_QID];
  const hasOwnVoice = voice && !isVideoVoiceChoiceId(voice);
  return present({
    length: isVideoLengthChoiceId(length) ? length : undefined,
    voice: isVideoVoiceChoiceId(voice) ? voice : undefined,
    voiceNote: hasOwnVoice ? textOf(VIDEO_VOICE_QID).trim().slice(0, MOST.voiceNote) : undefined,
    type: isVideoTypeId(type) ? type : undefined,
    ...aboutOf(given),
  });
}

/** Questions that bring keys are asked in the person's language. */
export function localizeKindQuestions<Question extends IntakeQuestion>(
  questions: readonly Question[],
  t: (key: string, more?: { defaultValue?: string }) => string,
): Question[] {
  return questions.map((question) => {
    const { label, labelKey, short, shortKey, options } = question;
    // One key on the question or on a single option is enough to build a copy; otherwise the same
    // object is returned.
    if (!labelKey && !options.some((option) => option.labelKey)) return question;
    return {
      ...question,
      label: labelKey ? t(labelKey, { defaultValue: label }) : label,
      ...((short || shortKey) && { short: shortKey ? t(shortKey, { defaultValue: short }) : short }),
      options: options.map((option) =>
        option.labelKey ? { ...option, label: t(option.labelKey, { defaultValue: option.label }) } : option,
      ),
    };
  });
}

function aboutOf({ textOf, note }: KindPicks): { audience?: string; topic?: string } {
  const audience = AUDIENCE_QIDS.map((id) => textOf(id).trim()).find(Boolean);
  // Each text is put on one line before joining, so the line break between topic and note is the
  // only one added here.
  const topic = [textOf('topic'), note].map((text) => oneLine(text)).filter(Boolean);
  return {
    audience: audience?.slice(0, MOST.audience),
    topic: topic.join('\n').slice(0, MOST.topic),
  };
}

function present<Answers extends object>(answers: Answers): Answers {
  // Drops every falsy value, empty strings included, so a voice note of blanks leaves no field
  // behind.
  return Object.fromEntries(Object.entries(answers).filter(([, value]) => value)) as Answers;
}
