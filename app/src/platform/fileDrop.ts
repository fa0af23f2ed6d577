import { optionalNativeModule } from './nativeModule';

/** A file that was dropped onto the app. Missing properties are unknown. */
export interface DroppedFile {
  uri?: string;
  name: string;
  size?: number;
  mimeType?: string;
  /** Images only. */
  width?: number;
  height?: number;
}

export interface FileDropEvent {
  files: DroppedFile[];
  /** Names of files that exceed the maximum number. */
  skipped?: string[];
}

interface FileDropEvents {
  /** Files were dropped; `onFilesDropped` follows once they are copied. */
  onDropStarted: undefined;
  onFilesDropped: FileDropEvent;
}

export interface FileDropModule {
  /** Sets whether the app accepts files, their maximum size and number. */
  setDropTarget(enabled: boolean, maxBytes: number, maxFiles: number): void;
  addListener<Name extends keyof FileDropEvents>(
    name: Name,
    listener: (event: FileDropEvents[Name]) => void,
  ): { remove(): void };
  release(uri: string): Promise<void>;
}

/** Null in builds without the native module. */
export const fileDropModule = (): FileDropModule | null =>
  optionalNativeModule<FileDropModule>('WembletFileDrop');
