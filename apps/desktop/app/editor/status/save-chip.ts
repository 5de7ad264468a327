// The words and the tone in which the editor says how the saving of the page stands. All texts are translation keys.

export interface SaveChipLabels {
  labelKey: string;
  /** For narrow windows. */
  shortLabelKey: string;
  hintKey: string;
  tone: 'calm' | 'busy' | 'warn' | 'error';
  /** The chip can be pressed to try again. */
  actionable: boolean;
}

export function saveChipCopy(state: string, cause?: string | null): SaveChipLabels | null {
  switch (state) {
    case 'saved':
      return chip('saveStatus.saved', 'saveStatus.savedHint', 'calm');
    case 'saving':
      return chip('saveStatus.saving', 'saveStatus.savingHint', 'busy');
    case 'retrying':
      return {
        ...chip('saveStatus.notSaved', 'saveStatus.retryingHint', 'warn'),
        shortLabelKey: 'saveStatus.notSavedShort',
      };
    case 'error': {
      const hint = cause === 'signin' ? 'saveStatus.errorHintSignin' : 'saveStatus.errorHint';
      return chip('saveStatus.couldntSave', hint, 'error');
    }
    default:
      return null;
  }
}

function chip(labelKey: string, hintKey: string, tone: SaveChipLabels['tone']): SaveChipLabels {
  return { labelKey, shortLabelKey: labelKey, hintKey, tone, actionable: tone === 'warn' || tone === 'error' };
}
