export * from './sampleIntegrations';
export * from './sampleRecords';
