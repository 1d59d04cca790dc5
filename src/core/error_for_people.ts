/** An error whose message is written for the person who uses the application. */
export abstract class ErrorForPeople extends Error {
  /** True when the action was given up on purpose: there is nothing to tell. */
  abstract readonly cancelled: boolean;
}
