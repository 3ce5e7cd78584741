/*
 * Measures how fast text is encrypted and decrypted through UtilsEncrypts, how fast the bare
 * cipher is, and how long tokens take to make and verify. Whatever a decoding loop needs is
 * encoded before the loop, so its time covers decoding alone. The text benchmarks report bytes per
 * second, and the token benchmarks report items per second.
 */
#include <benchmark/benchmark.h>

#include "base/registry/class_registry.h"
#include "framework/describe.h"
#include "framework/encryption/cipher.h"
#include "framework/encryption/utils_encrypts.h"
#include "framework/encryption/utils_token.h"

namespace rail {
namespace {

// Short like a setting, and long like a patch list.
void Sizes(benchmark::internal::Benchmark* bench) { bench->Arg(64)->Arg(64 << 10); }

// The captured type is fixed per registration, while the text size comes from Sizes, so Aes and
// Des each run with both sizes.
void Encrypting(benchmark::State& state, EncryptType type) {
    const std::string text(static_cast<std::size_t>(state.range(0)), 'x');
    for (auto _ : state) benchmark::DoNotOptimize(UtilsEncrypts::EncodeContent(text, type, "0123456789abcdef"));
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK_CAPTURE(Encrypting, Aes, EncryptType::Aes)->Apply(Sizes);
BENCHMARK_CAPTURE(Encrypting, Des, EncryptType::Des)->Apply(Sizes);

void Decrypting(benchmark::State& state, EncryptType type) {
    const std::string text(static_cast<std::size_t>(state.range(0)), 'x');
    const String encrypted = UtilsEncrypts::EncodeContent(text, type, "0123456789abcdef");
    for (auto _ : state) benchmark::DoNotOptimize(UtilsEncrypts::DecodeContent(encrypted, type, "0123456789abcdef"));
    // Counts the bytes of the plain text, not of the encrypted string, so the rate can be compared
    // directly with that of Encrypting.
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK_CAPTURE(Decrypting, Aes, EncryptType::Aes)->Apply(Sizes);

// The cipher alone, without Base64 and copies.
void CipherAlone(benchmark::State& state) {
    const std::string text(static_cast<std::size_t>(state.range(0)), 'x');
    for (auto _ : state)
        benchmark::DoNotOptimize(Encrypt(CipherKind::Aes, text, "0123456789abcdef", "0123456789abcdef"));
    state.SetBytesProcessed(state.iterations() * state.range(0));
}
BENCHMARK(CipherAlone)->Apply(Sizes);

void MakingTokens(benchmark::State& state) {
    ClassRegistry::Get().Include(DescribeFramework);
    for (auto _ : state) benchmark::DoNotOptimize(UtilsToken::Encode("a value of some length", "key"));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(MakingTokens);

void VerifyingTokens(benchmark::State& state) {
    // The classes are registered before the first token is made, which also keeps that work out of
    // the measured time.
    ClassRegistry::Get().Include(DescribeFramework);
    const String token = UtilsToken::Encode("a value of some length", "key");
    String value;
    for (auto _ : state) benchmark::DoNotOptimize(UtilsToken::Decode(token, value, "key"));
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(VerifyingTokens);

}  // namespace
}  // namespace rail
