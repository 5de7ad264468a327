// Who tells the person that linked values are no longer marked: the list of them while it is open, else a notice.

let claims = 0;

/** Whoever shows the switch also says that the marks are hidden. Answers how to give that back. */
export function claimLinkedLookNotice(): () => void {
  claims++;
  return () => {
    claims--;
  };
}

export function linkedLookNoticeClaimed(): boolean {
  return claims > 0;
}
