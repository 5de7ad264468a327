// The route on which this computer writes down what was said, and what it answers.

export const TRANSCRIBE_ROUTE = '/ai/audio/transcribe';

export interface TranscribeRequest {
  /** Mono, 16,000 samples a second, 16 bits each, as base64. */
  pcm: string;
  lang?: string;
}

export interface TranscribeAnswer {
  text?: string;
  /** The language that was heard. */
  lang?: string | null;
  /** "unavailable", "no_audio" or another word. */
  error?: string;
}
