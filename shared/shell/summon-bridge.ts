// `window.lxTeammateSummon`: what the desktop can do with files of the person's own, for the panel that has found them.

export interface SummonBridge {
  state?(): SummonKeyState | Promise<SummonKeyState>;
  /** Lets the person drag the file out of the window. Answers where it has landed. */
  dragOut?(ref: string): Promise<string>;
  share?: ShareBridge;
  /** Hands rows to a viewer of the system's own. */
  view?(request: ViewerRequest): void;
  onEvent?(hear: (event: unknown) => void): () => void;
  /** How the key stands with the operating system now. */
  keyState?(): Promise<string>;
  /** Another key, or a shortcut such as "Alt+Space". Answers as `state` does. */
  setKey?(key: string): Promise<SummonKeyState>;
  /** Asks the operating system to let the key work. */
  requestKey?(): Promise<void>;
  /** Further places of the operating system in which the teammate shows itself. */
  surfaces?: SurfacesBridge;
  /** Where this device keeps its secrets. */
  secrets?: SecretStore;
  appearance?: AppearanceBridge;
}

/** The program around the page keeps how the teammate looks. */
export interface AppearanceBridge {
  get(): Promise<unknown>;
  /** Answers the one that was saved. */
  set(value: string): Promise<unknown>;
  onChange(hear: (value: unknown) => void): void;
}

export interface SurfacesBridge {
  /** By the name of the place. */
  state(): Promise<unknown>;
  /** Answers how that one stands, or nothing. */
  set(id: string, on: boolean): Promise<unknown>;
}

export interface SecretStore {
  state(): Promise<{
    /** In a file, since the operating system's own store can't be used. */
    inFile: boolean;
    canRetry: boolean;
  }>;
  /** Tries that store again; the program starts anew for it. */
  retry(): Promise<void>;
}

export interface SummonKeyState {
  /** The key that shows the panel from anywhere, as text. */
  key: string | null;
  keyOn?: boolean;
  /** "ok", "taken" by another program, or "denied" by the operating system. */
  keyState?: string | null;
  os: string;
  /** Pressed twice, or held together with others. */
  way?: 'double' | 'chord';
  caps?: string[];
}

/** A list of refs, or everything that a search has found. */
export type HandedRefs = string[] | { key: string; count: number };

export type ShareRoad = 'messages' | 'mail' | 'airdrop' | 'more';

export interface HandOff {
  via: ShareRoad;
  refs: HandedRefs;
  /** A contact's id. */
  to?: string;
  subject?: string;
}

export interface HandOffAnswer {
  ok: boolean;
  /** The most files that this road takes. */
  tooMany?: number;
  recipientFilled?: boolean;
  /** Pages that go without some of the files that they show: those are too large. */
  without?: { name: string; files: string[] }[];
}

export interface ShareContact {
  id: string;
  name: string;
}

/** The system's own ways to hand files on. */
export interface ShareBridge {
  /** Those that this system has. */
  services(): Promise<ShareRoad[]>;
  handOff(what: HandOff): Promise<HandOffAnswer>;
  /** The files themselves go onto the clipboard. False when they didn't. */
  copy?(refs: HandedRefs): Promise<boolean>;
  contacts: {
    /** "granted", "not-asked", or why there are none. */
    status(): Promise<string>;
    find(name: string): Promise<ShareContact[]>;
    request?(): Promise<string>;
    decline(): Promise<void>;
  };
  /** Which recipient a typed name has meant, by the folded name. */
  memory(): Promise<Record<string, string>>;
  remember(name: string, id: string): Promise<void>;
}

export interface ViewerRequest {
  rows: {
    ref: string;
    name: string;
    folder: string;
    kind: string;
    sizeBytes: number;
    modifiedAt: string;
    snippet: string;
    sensitive: string[];
    partial: boolean;
    /** The moment of a clip that matched. */
    at: number | null;
    /** How long the clip is. */
    durS: number | null;
    /** What is said in the clip. */
    said: string | null;
  }[];
  index: number;
  ask: string;
  seq: number | null;
  recipients: unknown[];
  preselect: string[];
  from: { x: number; y: number; width: number; height: number } | null;
}
