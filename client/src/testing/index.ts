export * from './sampleRecords';
