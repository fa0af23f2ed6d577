/** An error that the user can fix. It is shown, but not reported. */
export class ExpectedTurnFailure extends Error {}
