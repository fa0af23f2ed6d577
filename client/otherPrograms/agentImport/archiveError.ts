type ArchiveErrorReason = 'too_large' | 'unreadable';

export class AgentImportArchiveError extends Error {
  override readonly name = 'AgentImportArchiveError';
  readonly reason: ArchiveErrorReason;

  constructor(reason: ArchiveErrorReason, options?: ErrorOptions) {
    super(
      reason === 'too_large' ? 'The backup is too large.' : 'The backup could not be read.',
      options,
    );
    this.reason = reason;
  }
}

export const tooLarge = () => new AgentImportArchiveError('too_large');
export const unreadable = (cause?: unknown) => new AgentImportArchiveError('unreadable', { cause });
