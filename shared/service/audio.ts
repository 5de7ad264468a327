// What the service is asked for something that is read aloud, and what it answers.
import type { ChatArtifact } from '../chat/chat-thread.ts';
import type { AudioProject } from '../motion/audio/audio-project.ts';

export interface AudioScriptBody {
  /** In the person's words. */
  request: string;
  lang?: string;
}

export interface AudioScriptAnswer {
  title?: string;
  lang?: string;
  /** Names before a colon, pauses in square brackets. */
  script?: string;
  /** Who could speak how. */
  voices?: { name: string; voice: string }[];
}

export interface AudioRecordBody {
  project: Pick<AudioProject, 'title' | 'lang' | 'cast' | 'turns'>;
  /** The file that is recorded anew. */
  fileKey?: string;
}

/** Neither is asked a second time by itself: both cost. */
export interface AudioRoutes {
  'POST /audio/script': { body: AudioScriptBody & { folderPath?: string }; answer: AudioScriptAnswer };
  'POST /audio/make': { body: AudioRecordBody & { folderPath?: string }; answer: AudioMade };
  'POST /chat/threads/:thread/audio-script': { body: AudioScriptBody; answer: AudioScriptAnswer };
}

export interface ChatAudioRoutes {
  'POST /chat/threads/:thread/audio': { body: AudioRecordBody; answer: { artifact: ChatArtifact } };
}

export interface AudioMade {
  key: string;
  filename: string;
  title: string;
  durationSec: number;
  /** How many turns were spoken, and how many had been before. */
  recorded: number;
  reused: number;
  /** With its clips. */
  project: AudioProject;
}
