import type { ModelChoice } from '@wemblix/client/models';
import type { SettingsTarget } from '@wemblix/client/spaces';
import type { Href } from 'expo-router';

// A screen that needs a choice or a connection leaves its request here. The route that serves it
// gets only the number: functions can't travel in an address, and nothing else may stand there.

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
  /** What the whole list belongs to: headings leave it out. */
  providerLabel?: string;
  emptyMessage?: string;
  onSelect?: (choice: ModelChoice) => void;
  /** Leads on to another screen in place of `onSelect`. */
  continueTo?: (choice: ModelChoice) => Href | undefined;
}

const pickers = createRequests<ModelPickerRequest>();
export const openModelPicker = pickers.open;
export const modelPickerRequest = pickers.get;
export const closeModelPicker = pickers.close;

/** Serves a request, once. False when there is none, else the route to go to, or true. */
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
  /** The address that a new connection begins with. */
  baseUrl?: string;
  /** The connection to change; null for a new one. */
  credentialId: string | null;
  makeDefault?: boolean;
  target: SettingsTarget;
  /** Told of the connection; what it returns takes the place of the connection's screen. */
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
