/** What the user can mend: it is shown, and not reported. */
export class ExpectedTurnFailure extends Error {}
