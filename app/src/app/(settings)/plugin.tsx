export { PluginRoute as default } from '../../integrations/pluginScreen';
