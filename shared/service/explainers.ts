// What is asked of the service for an explainer: a new one in a folder, or one that is there in another language.

export interface ExplainerOrder {
  request?: string;
  folderPath?: string;
  /** The page of the one that is made again. */
  remake?: string;
  lang?: string;
  answers?: ExplainerAnswers;
  /** By which the run is found again after a reload. */
  createSessionId?: string;
}

export interface ExplainerAnswers {
  length?: string;
  voice?: string;
  /** The wanted voice in the person's words. */
  voiceNote?: string;
  type?: string;
  audience?: string;
  topic?: string;
}

/** Whether this person can have explainers made, and has made one. */
export interface ExplainersAvailable {
  enabled: boolean;
  madeOne: boolean;
}
