/*
 * Answers notification calls with fixed results: checks and badge changes give false, the token
 * and the last response are null, and the remaining functions do nothing.
 */
import type { NotificationResponse } from './pushNotifications';

export type { NotificationResponse };

// The browser build has no push notifications.

export const DEFAULT_ACTION = '';

export function presentOverApp(): void {}

export async function removeNotifications(): Promise<void> {}

export const mayNotify = async (): Promise<boolean> => false;

export const hasPushService = (): boolean => false;

export const readPushToken = async (): Promise<string | null> => null;

export async function giveUpPushToken(): Promise<void> {}

export const setBadge = async (): Promise<boolean> => false;

export const lastNotificationResponse = (): NotificationResponse | null => null;

export function forgetLastNotificationResponse(): void {}

/**
 * Calls no listener, but still returns a function, so a caller can unsubscribe without a check.
 */
export const subscribeNotificationResponses = () => () => {};

export async function setNotificationButtons(): Promise<void> {}

export const subscribeNotificationArrivals = () => () => {};
