// What the person has set for the quiet mark of their teammate. The area "menubar" of the computer's own program keeps it.

export interface MenubarPrefs {
  /** The system tells of what comes while no window is in front. */
  notify: boolean;
  /** The teammate starts with the computer. */
  login: boolean;
  [more: string]: unknown;
}
