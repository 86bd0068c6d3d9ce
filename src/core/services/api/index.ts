/*
 * Joins the services into one object, `forexApi`, and exports them again one by one. Screens reach
 * a request either through an area, as in `forexApi.market.getCandles`, or through a flat name
 * that `method` binds to its service. Several areas are the same object under two names, such as
 * `market` and `marketData`, so a change to one shows in the other. A flat name may differ from
 * the method it calls: `deleteBacktest` runs `cancelBacktest`, and `getBacktestResults` runs
 * `getBacktestStatus`.
 */
import { accountsService } from './accounts'
import { analysisService } from './analysis'
import { authService } from './auth'
import { brokersService } from './brokers'
import { apiClient, brokerApiClient, signalPipelineClient } from './client'
import { dashboardService } from './dashboard'
import { indicatorSignalService } from './indicatorSignal'
import { marketService } from './market'
import { optimizerService } from './optimizer'
import { reportsService } from './reports'
import { signalPipelineService } from './signalPipeline'
import { signalsService } from './signals'
import { strategiesService } from './strategies'
import { strategyService } from './strategyService'
import { strategyServiceApi } from './strategyServiceClient'
import { systemService } from './system'
import { tradingService } from './trading'

/** A service's method under another name. */
function method<Service extends object, Name extends keyof Service>(
  service: Service,
  name: Name,
): Service[Name] {
  // `apply` sets `this` to the service; a bare reference to the method would be called with
  // `forexApi` as `this`. The method is looked up at each call, not when `forexApi` is built, so
  // one that is replaced on the service later, by a test's spy for instance, is used here too.
  const call = (...args: unknown[]) =>
    (service[name] as (...args: unknown[]) => unknown).apply(service, args)
  // The wrapper takes and returns unknown, so the cast gives callers the signature of the wrapped
  // method back. `Name` accepts any key of the service, but the key must name a function, or the
  // call fails at `apply`.
  return call as Service[Name]
}

/**
 * Adapts an options object to the positional arguments of `getCandles`. A missing count and a
 * count of 0 both become 100, while { count: 300 } asks for 300. Both stream names in `forexApi`
 * point here, and each call resolves once with a list of candles; no subscription stays open that
 * a caller would have to close.
 */
const requestCandles = (
  instrument: string,
  timeframe: string,
  { count }: { count?: number } = {},
) => marketService.getCandles(instrument, timeframe, count || 100)

/** The whole gateway: one member per area, and single requests under the names that screens use. */
export const forexApi = {
  auth: authService,
  market: marketService,
  signals: signalsService,
  strategies: strategiesService,
  strategyService,
  strategyServiceApi,
  trading: tradingService,
  analysis: analysisService,
  accounts: accountsService,
  brokers: brokersService,
  dashboard: dashboardService,
  system: systemService,
  indicatorSignal: indicatorSignalService,
  signalPipeline: signalPipelineService,
  optimizer: optimizerService,
  reports: reportsService,

  unifiedData: analysisService,
  marketData: marketService,
  forexAgent: analysisService,
  mlSignals: signalsService,
  autoTrading: tradingService,

  getHealthCheck: method(systemService, 'getHealthCheck'),
  getSystemHealth: method(systemService, 'getSystemHealth'),
  getConnectionStatus: method(systemService, 'getConnectionStatus'),

  getLatestPrice: method(marketService, 'getLatestPrice'),
  getCandles: method(marketService, 'getCandles'),
  createChartStream: requestCandles,
  createOHLCStream: requestCandles,
  getMarketHealth: method(marketService, 'getMarketHealth'),
  getMarketStatus: method(marketService, 'getMarketStatus'),
  getMarketMovers: method(marketService, 'getMarketMovers'),
  addInstrument: method(marketService, 'addInstrument'),
  removeInstrument: method(marketService, 'removeInstrument'),

  // Takes the whole alert but passes on its id alone. A blank id makes `route` throw inside the
  // async `validateSignal`, so the caller gets a rejected promise and no request is sent.
  askLLMAboutAlert: (alert: { id: string }) => signalsService.validateSignal(alert.id),
  getIndicatorAlertsMultiple: method(signalsService, 'getSignalsForDisplay'),
  getSignalPerformanceDashboard: method(signalsService, 'getSignalPerformanceDashboard'),
  getSignalPipelineHealth: method(signalsService, 'getSignalPipelineHealth'),
  runSignalPipelineBacktest: method(signalsService, 'runSignalPipelineBacktest'),

  saveBrokerCredentials: method(brokersService, 'saveBrokerCredentials'),
  getBrokerCredentials: method(brokersService, 'getBrokerCredentials'),
  deleteBrokerCredentials: method(brokersService, 'deleteBrokerCredentials'),
  testBrokerConnection: method(brokersService, 'testBrokerConnection'),

  getAllStrategies: method(strategiesService, 'getStrategies'),
  getStrategy: method(strategiesService, 'getStrategy'),
  createStrategy: method(strategiesService, 'createStrategy'),
  updateStrategy: method(strategiesService, 'updateStrategy'),
  deleteStrategy: method(strategiesService, 'deleteStrategy'),
  activateStrategy: method(strategiesService, 'activateStrategy'),
  deactivateStrategy: method(strategiesService, 'deactivateStrategy'),
  getBacktestResults: method(strategyService, 'getBacktestStatus'),
  getAllBacktests: method(strategyService, 'getAllBacktests'),
  deleteBacktest: method(strategyService, 'cancelBacktest'),

  startSession: method(tradingService, 'startSession'),
  stopSession: method(tradingService, 'stopSession'),
  getActiveSessions: method(tradingService, 'getSessions'),
  getAutoTradingStats: method(tradingService, 'getAutoTradingStats'),
  getAutoTradingTrades: method(tradingService, 'getTrades'),
  getAutoTradingStatus: method(tradingService, 'getStatus'),
  getRiskSettings: method(dashboardService, 'getRiskSettings'),
  updateRiskSettings: method(dashboardService, 'updateRiskSettings'),

  getAccountSummary: method(accountsService, 'getAccountSummary'),
  getPositions: method(tradingService, 'getPositions'),
  getOrders: method(tradingService, 'getOrders'),
  getInstruments: method(tradingService, 'getInstruments'),
  createOrder: method(tradingService, 'createOrder'),
  cancelOrder: method(tradingService, 'cancelOrder'),
  closeTrade: method(tradingService, 'closeTrade'),
  modifyTrade: method(tradingService, 'modifyTrade'),
}

/**
 * The aliases are further names for the same objects, not copies. An interceptor added to
 * `forexAgentServiceClient` therefore also runs for requests made with `apiClient`, and `api`,
 * `forexApiV2` and `forexApi` are interchangeable.
 */
export {
  accountsService,
  analysisService,
  apiClient,
  authService,
  brokerApiClient,
  brokersService,
  dashboardService,
  apiClient as forexAgentServiceClient,
  forexApi as api,
  forexApi as forexApiV2,
  indicatorSignalService,
  marketService as marketDataService,
  marketService,
  optimizerService,
  reportsService,
  signalPipelineClient,
  signalPipelineService,
  signalsService,
  strategiesService,
  strategyService,
  strategyServiceApi,
  systemService as healthService,
  systemService,
  tradingService,
}
