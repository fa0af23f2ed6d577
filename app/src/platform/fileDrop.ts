import { optionalNativeModule } from './nativeModule';

/** A file that was dropped onto the app. What is missing is not known. */
export interface DroppedFile {
  uri?: string;
  name: string;
  size?: number;
  mimeType?: string;
  /** Of a picture. */
  width?: number;
  height?: number;
}

export interface FileDropEvent {
  files: DroppedFile[];
  /** The names of files that were not taken, because there were too many. */
  skipped?: string[];
}

interface FileDropEvents {
  /** Files were let go over the app. They arrive with the other event. */
  onDropStarted: undefined;
  onFilesDropped: FileDropEvent;
}

export interface FileDropModule {
  /** Whether the app takes files now, how large and how many. */
  setDropTarget(enabled: boolean, maxBytes: number, maxFiles: number): void;
  addListener<Name extends keyof FileDropEvents>(
    name: Name,
    listener: (event: FileDropEvents[Name]) => void,
  ): { remove(): void };
  /** Gives up a dropped file. */
  release(uri: string): Promise<void>;
}

/** Null in a build that takes no files. */
export const fileDropModule = (): FileDropModule | null =>
  optionalNativeModule<FileDropModule>('WembletFileDrop');
