// One turn of a chat that this computer's own model answers. The chat's keeper knows the thread and takes the steps; the model's
// side only writes.

export interface DeviceTurn {
  turnId: string;
  threadId: string;
  history: { role: string; content: string }[];
  /** What the last message asks to have made, as in "a document"; empty for none. */
  making: string;
  /** Flags for the text that tells the model its task. */
  vars: Record<string, boolean | string>;
  tools: { name: string; description: string; parameters: object }[];
  events: object[];
}

export interface DeviceToolAnswer {
  content: string;
  events?: object[];
}

export interface DeviceTurnEnd {
  text: string;
  replies: string[];
  status: 'complete' | 'stopped' | 'error';
}
