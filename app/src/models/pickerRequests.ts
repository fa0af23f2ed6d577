import type { ModelChoice } from '@wemblix/client/models';
import type { SettingsTarget } from '@wemblix/client/spaces';
import type { Href } from 'expo-router';

// A screen that needs a model or a connection stores its request here. The route only contains the
// request's ID, because route parameters can't contain functions.

function createRequests<Request>() {
  const requests = new Map<string, Request>();
  let count = 0;
  return {
    open(request: Request): string {
      count += 1;
      requests.set(String(count), request);
      return String(count);
    },
    get: (id: string) => requests.get(id),
    close: (id: string) => void requests.delete(id),
  };
}

export interface ModelPickerRequest {
  title?: string;
  /** Empty for none. */
  selectedKey: string;
  choices: readonly ModelChoice[];
  /** Providers that can be connected, below the choices. */
  connectChoices?: readonly ModelChoice[];
  /** Provider of all choices. Headings omit it. */
  providerLabel?: string;
  emptyMessage?: string;
  onSelect?: (choice: ModelChoice) => void;
  /** Returns the next screen. If there is none, `onSelect` is called. */
  continueTo?: (choice: ModelChoice) => Href | undefined;
}

const pickers = createRequests<ModelPickerRequest>();
export const openModelPicker = pickers.open;
export const modelPickerRequest = pickers.get;
export const closeModelPicker = pickers.close;

/**
 * Completes a request. Returns the next route, or true if there is none, or false if the request or
 * the choice doesn't exist.
 */
export function selectPickerModel(id: string, key: string): Href | boolean {
  const request = pickers.get(id);
  const choice = [...(request?.choices ?? []), ...(request?.connectChoices ?? [])].find(
    (other) => other.key === key,
  );
  if (!request || !choice) return false;
  pickers.close(id);
  const route = request.continueTo?.(choice);
  if (route) return route;
  request.onSelect?.(choice);
  return true;
}

interface ConnectedModel {
  provider: string;
  modelId: string;
  credentialId: string;
}

export interface ModelConnectionRequest {
  provider: string;
  /** Initial URL of a new connection. */
  baseUrl?: string;
  /** The connection to change; null for a new one. */
  credentialId: string | null;
  makeDefault?: boolean;
  target: SettingsTarget;
  /** Called when connected. Resolves to the route that replaces the connection screen. */
  onConnected?: (connected: ConnectedModel) => Promise<Href | undefined>;
}

const connections = createRequests<ModelConnectionRequest>();
export const openModelConnection = connections.open;
export const modelConnectionRequest = connections.get;
export const closeModelConnection = connections.close;

export const pickerRoute = (requestId: string): Href => ({
  pathname: '/(settings)/model-picker',
  params: { requestId },
});
export const connectionRoute = (requestId: string): Href => ({
  pathname: '/(settings)/model-connection',
  params: { requestId },
});
