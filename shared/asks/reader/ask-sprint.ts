let on = true;

/** Whether asks are read with the newer rules: more words that leave things out, and occasions that mean pictures. */
export function askSprintOn(): boolean {
  return on;
}

export function setAskSprint(isOn: boolean): void {
  on = isOn;
}
