#include <gtest/gtest.h>

#include <QCoreApplication>

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  const QCoreApplication aplikacja(argc, argv);
  return RUN_ALL_TESTS();
}
