/** In the order of the permission prompts. */
export const MOBILE_PERMISSIONS = [
  {
    key: 'notifications',
    required: true,
    title: 'Notifications',
    hint: 'Alerts you when a wemblet finishes work or needs your approval.',
  },
  {
    key: 'microphone',
    required: true,
    title: 'Microphone',
    hint: 'Enables voice dictation and live calls with your wemblets.',
  },
  {
    key: 'camera',
    required: false,
    title: 'Camera',
    hint: 'Lets you take photos directly in chat when needed.',
  },
  {
    key: 'photos',
    required: false,
    title: 'Photos',
    hint: 'Lets you attach images from your photo library.',
  },
] as const;

export type MobilePermissionKey = (typeof MOBILE_PERMISSIONS)[number]['key'];

/**
 * What an adapter reports. Only the status is certain, so the readers below need a default for
 * each missing flag.
 */
export interface PermissionRecord {
  status: string;
  granted?: boolean;
  canAskAgain?: boolean;
}

export interface PermissionAdapter {
  get(): Promise<PermissionRecord>;
  /** Shows the system's permission prompt. */
  request(): Promise<PermissionRecord>;
}

/**
 * A key added to MOBILE_PERMISSIONS makes the compiler demand an adapter for it here.
 */
export type MobilePermissionAdapters = Readonly<Record<MobilePermissionKey, PermissionAdapter>>;

export interface MobilePermissionItem {
  key: MobilePermissionKey;
  status: 'granted' | 'denied' | 'undetermined';
  required: boolean;
  canAskAgain: boolean;
  /** Can be granted only in the system settings. */
  needsSettings: boolean;
}

export interface MobilePermissionSummary {
  items: MobilePermissionItem[];
  allGranted: boolean;
  allRequiredGranted: boolean;
  diagnosis: MobilePermissionKey[];
}

/**
 * Stands in for a permission that couldn't be read. Without canAskAgain it counts as askable, so
 * it never points the user to the settings.
 */
const UNKNOWN: PermissionRecord = { status: 'undetermined' };

const isGranted = ({ granted, status }: PermissionRecord): boolean =>
  granted === true || status === 'granted';

/**
 * Grants are checked first: a record with granted true is granted even if its status says
 * otherwise. Any status besides "granted" and "denied" becomes "undetermined".
 */
function statusOf(record: PermissionRecord): MobilePermissionItem['status'] {
  if (isGranted(record)) return 'granted';
  return record.status === 'denied' ? 'denied' : 'undetermined';
}

function summarize(records: readonly PermissionRecord[]): MobilePermissionSummary {
  const items = MOBILE_PERMISSIONS.map(({ key, required }, index): MobilePermissionItem => {
    // Records are matched by position alone, so callers must pass one for each entry of
    // MOBILE_PERMISSIONS, in the same order.
    const record = records[index]!;
    const status = statusOf(record);
    // Only an explicit false rules out another prompt; an absent flag counts as true.
    const canAskAgain = record.canAskAgain ?? true;
    return {
      key,
      status,
      required,
      canAskAgain,
      needsSettings: status === 'denied' && !canAskAgain,
    };
  });
  // If only the camera is missing, allGranted is false, allRequiredGranted is true and the
  // diagnosis is ["camera"].
  const missing = items.filter(({ status }) => status !== 'granted');
  return {
    items,
    allGranted: missing.length === 0,
    allRequiredGranted: missing.every(({ required }) => !required),
    diagnosis: missing.map(({ key }) => key),
  };
}

/**
 * A rejected read becomes UNKNOWN, so one failing adapter can't reject the whole summary.
 */
const current = (adapter: PermissionAdapter): Promise<PermissionRecord> =>
  adapter.get().catch(() => UNKNOWN);

/** Reads the current permissions without prompting the user. */
export const inspectMobilePermissions = async (
  adapters: MobilePermissionAdapters,
): Promise<MobilePermissionSummary> =>
  summarize(await Promise.all(MOBILE_PERMISSIONS.map(({ key }) => current(adapters[key]))));

/** Requests all missing permissions in turn, since the system shows one prompt at a time. */
export async function requestAllMobilePermissions(
  adapters: MobilePermissionAdapters,
): Promise<MobilePermissionSummary> {
  const records: PermissionRecord[] = [];
  for (const { key } of MOBILE_PERMISSIONS) {
    const record = await current(adapters[key]);
    // A rejected request keeps the record read just before. Either way exactly one record is added
    // per key, which the matching by position in summarize relies on.
    records.push(isGranted(record) ? record : await adapters[key].request().catch(() => record));
  }
  return summarize(records);
}
