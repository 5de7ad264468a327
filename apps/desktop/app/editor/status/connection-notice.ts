// Picks the one thing that is worth saying about the connection and the person's work. All texts are translation keys.

export interface ConnectionNoticeInput {
  /** The device has a network connection. */
  online: boolean;
  editingBlockedOffline: boolean;
  hasUnsavedChanges: boolean;
  signedIn: boolean;
  serverReachable: boolean;
  /** The service is being updated. */
  serverDraining: boolean;
  desktopApp: boolean;
  /** Saving has kept failing. */
  saveStuck: boolean;
  /** The connection to the others on the page is being made again. */
  collabReconnecting: boolean;
  /** Short pulses: a stuck save has succeeded, the connection has come back. */
  saveRecoveredPulse: boolean;
  backOnlinePulse: boolean;
}

export interface ConnectionNotice {
  kind:
    | 'offline-editing-paused'
    | 'offline'
    | 'server-down'
    | 'updating'
    | 'save-stuck'
    | 'reconnecting'
    | 'save-recovered'
    | 'back-online';
  tone: 'warn' | 'calm' | 'ok';
  /** One for each line. */
  messageKeys: string[];
  /** Offer to try again at once. */
  tryNow: boolean;
  showLastSaved: boolean;
}

/** Null when nothing needs saying. */
export function pickConnectionNotice(input: ConnectionNoticeInput): ConnectionNotice | null {
  const { hasUnsavedChanges: unsaved, signedIn, desktopApp } = input;
  const say = (
    kind: ConnectionNotice['kind'],
    tone: ConnectionNotice['tone'],
    keys: string[],
    { tryNow = false, showLastSaved = false } = {},
  ): ConnectionNotice => ({
    kind,
    tone,
    messageKeys: keys.map((key) => `connection.${key}`),
    tryNow,
    showLastSaved,
  });

  if (!input.online && input.editingBlockedOffline) {
    const kept = unsaved ? 'changesKeptUntilReconnect' : 'allSaved';
    return say('offline-editing-paused', 'warn', ['offlineEditingPaused', kept, 'editingResumes']);
  }
  if (!input.online) {
    return say('offline', 'warn', ['offline', unsaved ? 'changesKeptUntilReconnect' : 'newChangesSaveLater']);
  }
  if (signedIn && !input.serverReachable && !input.serverDraining) {
    const lines = ['serverDown', unsaved ? 'changesKeptUntilBack' : 'allSaved'];
    return say('server-down', 'warn', desktopApp ? [...lines, 'localFilesStillWork'] : lines, {
      tryNow: unsaved,
    });
  }
  if (signedIn && input.serverDraining)
    return { ...say('updating', 'calm', []), messageKeys: ['deploy.updating'] };
  if (input.saveStuck) {
    const lines = ['saveStuck', desktopApp ? 'keepAppOpen' : 'keepTabOpen'];
    return say('save-stuck', 'warn', lines, { tryNow: true, showLastSaved: true });
  }
  if (signedIn && input.collabReconnecting) return say('reconnecting', 'calm', ['reconnecting']);
  if (input.saveRecoveredPulse) return say('save-recovered', 'ok', ['savedAgain']);
  if (input.backOnlinePulse) return say('back-online', 'ok', [unsaved ? 'backOnlineSaving' : 'backOnline']);
  return null;
}
